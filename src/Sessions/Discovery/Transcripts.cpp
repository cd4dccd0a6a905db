/*
 * Reads words, ids, times and states out of what agents write to disk, for scanners that build
 * cards from it. The functions share no changing state; each works on its arguments alone. Two of
 * them are a pair: one flags a card's last line as a question and can give it an id made from the
 * time of asking, the other takes both flag and id away again.
 */
#include "Sessions/Discovery/Transcripts.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/CardDetails.h"
#include "Sessions/Discovery/ScanContext.h"

#include <QJsonArray>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// A block without a type counts as text. Of any other type, the nested output is preferred and the
// block's own "text" is the fallback; absent keys give undefined values, which read as empty
// strings.
static QString textOfBlock(const QJsonValue &block)
{
    const QString type = block["type"_L1].toString(u"text"_s);
    const bool isText = type == "text"_L1 || type == "input_text"_L1 || type == "output_text"_L1;
    const QString output = isText ? QString() : block["output"_L1]["text"_L1].toString();
    return output.isEmpty() ? block["text"_L1].toString() : output;
}

QString Transcripts::extractTextContent(const QJsonValue &content)
{
    if (content.isString())
        return content.toString().trimmed();
    QStringList pieces;
    for (const QJsonValue &block : content.toArray()) {
        if (const QString text = textOfBlock(block); !text.isEmpty())
            pieces << text;
    }
    return pieces.join(u'\n').trimmed();
}

QString Transcripts::shortened(const QString &answer, qsizetype limit)
{
    // The ellipsis is part of the limit: with 10 it is 5 characters, the mark and 4; with 9 it is
    // 4, the mark and 4.
    return Text::isLongerThan(answer, limit)
        ? Text::first(answer, limit / 2) + u'…' + Text::last(answer, (limit - 1) / 2)
        : answer;
}

QString Transcripts::questionWithChoices(const QJsonValue &question, Choices choices)
{
    // The question may also be a bare string. It then has no "options", and the loop below runs
    // over an empty array.
    QString text = (question.isObject() ? question["question"_L1] : question).toString().trimmed();
    if (text.isEmpty())
        return text;
    for (const QJsonValue choice : question["options"_L1].toArray()) {
        text += "\n- "_L1 + choice["label"_L1].toString().simplified();
        const QString meaning = choice["description"_L1].toString().simplified();
        if (choices == Choices::Explained && !meaning.isEmpty())
            text += ": "_L1 + meaning;
    }
    return text;
}

QString Transcripts::userQuery(const QString &text)
{
    constexpr auto opening = "<user_query>"_L1;
    const qsizetype start = text.indexOf(opening);
    // The end is sought from the opening tag on, so a closing tag quoted earlier is not taken for
    // it. In "<user_query>fix it</user_query>" the end is at 18, and cutting there and skipping
    // the 12 characters of the tag leaves "fix it".
    const qsizetype end = start < 0 ? -1 : text.indexOf("</user_query>"_L1, start);
    return end < 0 ? text : text.first(end).sliced(start + opening.size());
}

bool Transcripts::isInjected(const QString &text)
{
    static constexpr QStringView beginnings[] = {u"<command-",
                                                 u"<local-command-",
                                                 u"<task-notification>",
                                                 u"<system-reminder>",
                                                 u"<user_info>",
                                                 u"<user_instructions",
                                                 u"<environment_context",
                                                 u"<permissions instructions>",
                                                 u"<turn_aborted",
                                                 u"<skill>",
                                                 u"# AGENTS.md instructions for "};
    // What newer versions add looks alike: "<collaboration_mode>…</collaboration_mode>".
    static const Expression element(uR"(^<([a-z]+(?:_[a-z]+)+)>(?s:.*)</\1>$)");
    // Both tests hold on to the ends of the text, so blank lines around it have to go first. The
    // pattern asks for an underscore in the name and for the same name at the very end:
    // "<nav>a</nav>" and "<my_tag>a</my_tag> why?" remain the user's words.
    const QString trimmed = text.trimmed();
    return Text::startsWithAny(trimmed, beginnings) || trimmed.contains(element);
}

QJsonValue Transcripts::readJson(const QString &path)
{
    constexpr qint64 largest = 4'000'000;
    // Bounds what is read into memory. A longer document is cut short and is no longer whole JSON.
    return Json::parse(Files::firstBytes(path, largest));
}

std::optional<QDateTime> Transcripts::isoTime(const QJsonValue &text)
{
    // A value that is no string reads as empty, which is no valid time. An offset is resolved:
    // 10:00+02:00 becomes 08:00 UTC.
    const QDateTime time = QDateTime::fromString(text.toString(), Qt::ISODateWithMs);
    return time.isValid() ? std::optional(time.toUTC()) : std::nullopt;
}

QString Transcripts::sessionId(const StampedFile &transcript)
{
    constexpr auto suffix = ".jsonl"_L1;
    return transcript.path.endsWith(suffix) ? transcript.name().chopped(suffix.size()) : QString();
}

QString Transcripts::conversationId(const QString &transcriptPath)
{
    // Cuts at the first dot, then counts from the right. A shorter name comes back whole, so the
    // result need not have 36 characters.
    return Paths::lastComponent(transcriptPath).section(u'.', 0, 0).right(36);
}

bool Transcripts::isFileName(const QString &id)
{
    // The count of dots refuses the empty id, "." and ".." in one test, as 0 < 0, 1 < 1 and 2 < 2
    // all fail; "a.b" passes with 1 < 3.
    return id.count(u'.') < id.size() && !id.contains(u'/') && !id.contains(u'\0');
}

QString Transcripts::claudeProjectDirEncoded(const QString &cwd)
{
    QString name;
    name.reserve(cwd.size());
    for (const QChar unit : cwd) {
        // A sign outside of the basic plane is two units. Its second half is skipped, so that it
        // becomes one "-" here. "/home/é x" gives "-home---x".
        if (!unit.isLowSurrogate())
            name += unit == u' ' || unit == u'/' || unit.unicode() >= 128 ? u'-' : unit;
    }
    return name;
}

QString Transcripts::strictlyEncoded(const QString &cwd)
{
    QString name = cwd; // a sign outside of the basic plane becomes two "-", as in the tools
    // The test for 128 is needed because "é" is a letter, too. Unlike the encoding above, this one
    // also changes "_" and ".": "my_app.v2" becomes "my-app-v2".
    std::ranges::replace_if(name, [](QChar unit) { return unit.unicode() >= 128 || !unit.isLetterOrNumber(); }, u'-');
    return name;
}

bool Transcripts::mayBelongToProcess(const FileStamp &stamp, const std::optional<QDateTime> &startedAt)
{
    // Ten seconds of grace: for a start at 12:00:00, a file of 11:59:50 still belongs and one of
    // 11:59:49 does not. Without a known start, every file may belong.
    return !startedAt || stamp.mtime() >= startedAt->addSecs(-10);
}

std::optional<StampedFile> Transcripts::findMostRecentJSONLFile(const ScanContext &scan, const StampedFile &folder,
                                                                const std::optional<QDateTime> &after)
{
    const QList<StampedFile> files = scan.list(folder, ".jsonl"_L1);
    const auto newest =
        std::ranges::max_element(files, {}, [](const StampedFile &file) { return file.stamp.modifiedNanoseconds; });
    // Testing the newest file is enough: if it is too old, so are the others. An empty folder
    // gives the end iterator, which must be ruled out before it is read.
    return newest != files.end() && mayBelongToProcess(newest->stamp, after) ? std::optional(*newest) : std::nullopt;
}

SessionAgentStatus Transcripts::cursorStatusFromMessages(const QList<SessionChatMessage> &messages,
                                                         std::chrono::milliseconds age)
{
    // A user's message is owed an answer for up to 75 seconds; at 76 the agent counts as idle,
    // even if nothing has come.
    const bool owesAnswer = !messages.isEmpty() && messages.last().isUser && age <= 75s;
    return owesAnswer ? SessionAgentStatus::Processing : SessionAgentStatus::Idle;
}

void Transcripts::markAsWaiting(AgentSession &card, const QDateTime &since)
{
    card.status = SessionAgentStatus::Idle;
    // A tool may be called without a word; the answer of the turn before is not what waits.
    if (card.recentMessages.isEmpty() || card.recentMessages.constLast().isUser)
        card.recentMessages << SessionChatMessage{.text = u"Waiting for your answer."_s};
    // The list has a last line by now, and it is not the user's. Without a valid time that line
    // keeps the id it had.
    card.recentMessages.last().pendingBlockingTool = true;
    if (since.isValid())
        card.recentMessages.last().id = idOfAsk(since);
}

QUuid Transcripts::idOfAsk(const QDateTime &since)
{
    // In UTC one moment gives one text whatever its time zone, and the milliseconds keep apart two
    // asks within a second.
    return CardDetails::lastingId(since.toUTC().toString(Qt::ISODateWithMs));
}

void Transcripts::withdrawQuestions(AgentSession &card)
{
    for (SessionChatMessage &message : card.recentMessages) {
        // The exchange clears the flag and tells whether it was set, so lines that never asked
        // keep their id.
        if (std::exchange(message.pendingBlockingTool, false))
            message.id = {}; // or its words might still be read as a question
    }
}

void Transcripts::addIfNew(QList<AgentSession> &cards, const std::optional<AgentSession> &card)
{
    // The card already in the list wins and nothing is merged into it. The constant view makes the
    // iterator comparable with `cend()` and spares the list a detach.
    if (card && std::ranges::find(std::as_const(cards), card->id, &AgentSession::id) == cards.cend())
        cards << *card;
}
