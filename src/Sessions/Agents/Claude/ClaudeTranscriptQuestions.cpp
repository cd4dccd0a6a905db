/*
 * Turns the end of a transcript into the last few messages, the model, and the questions and tool
 * calls that are still open. parse() hands the lines, newest first, to a BackwardReader, which
 * remembers from the newer lines which calls have a result and whether another call or a prompt
 * followed. Feeding it in another order would make settled calls look open. Each line first goes
 * through messageOf(), so that the different shapes of lines read alike, and blockingQuestion()
 * decides whether a call is a question to the user or ordinary work.
 */
#include "Sessions/Agents/Claude/ClaudeTranscriptQuestions.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Storage/JsonLines.h"
#include "Platform/Text.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/CardDetails.h"

#include <QSet>

#include <ranges>

using namespace Qt::StringLiterals;
using ClaudeTranscriptQuestions::messageOf;
using ClaudeTranscriptQuestions::withoutPasteTags;

namespace {

// Written as normalizedToolName() leaves a name: lower case, letters and digits only. An entry
// with an underscore or a capital would never match.
constexpr QStringView blockingToolNames[] = {u"askuserquestion", u"askuser", u"exitplanmode"};
constexpr QStringView textBlockTypes[] = {u"text", u"input_text", u"output_text"};
/// Marks and beginnings of lines that Claude Code writes as the user's, though nobody typed them.
constexpr QLatin1StringView injectedMarks[] = {"isMeta"_L1, "isCompactSummary"_L1, "isSidechain"_L1};
constexpr QStringView injectedBeginnings[] = {u"<command-name>",  u"<command-message>",
                                              u"<local-command-", u"<task-notification>",
                                              u"<bash-",          u"[Request interrupted by user"};

QString trimmedText(const QJsonValue &value)
{
    return value.toString().trimmed();
}

// A line without a role falls back to its type, so "user" and "assistant" lines are recognized
// either way. Lines of bookkeeping get some other role, or none, and the reader skips them.
QString roleOf(const QJsonObject &line)
{
    if (line["type"_L1] == "api-request-blob"_L1) // repeats what was sent to the model, with its roles
        return {};
    return messageOf(line)["role"_L1].toString(line["type"_L1].toString()).toLower();
}

// "AskUserQuestion" and "ask_user_question" both become "askuserquestion".
QString normalizedToolName(const QString &name)
{
    return name.toLower().removeIf([](QChar character) { return !character.isLetterOrNumber(); });
}

// Text of a known type comes first, then the text of an output, then a subtitle. Only if these are
// empty is the text of a block of unknown type used, which may be empty too.
QString textPiece(const QJsonObject &block, const QString &type)
{
    const QString text = trimmedText(block["text"_L1]);
    if (!text.isEmpty() && Text::isAmong(type, textBlockTypes))
        return text;
    for (const QString &other : {trimmedText(block["output"_L1]["text"_L1]), trimmedText(block["subtitle"_L1])}) {
        if (!other.isEmpty())
            return other;
    }
    return text;
}

QList<QJsonObject> contentBlocks(const QJsonValue &content)
{
    // The block gets no type here; the reader takes a missing type for "text".
    if (content.isString())
        return {QJsonObject{{"text"_L1, content}}};
    return Json::as<QList<QJsonObject>>(content).value_or(QList<QJsonObject>());
}

/// Each line with that mark before it, as in a patch.
QString marked(const QString &text, QChar mark)
{
    // With "-", the two lines "a" and "b" become "-a" and "-b".
    return text.isEmpty() ? text : mark + QString(text).replace(u'\n', "\n"_L1 + mark);
}

/// All that a call does: its tool, what a command or a change of a file consists of, then the rest by name.
QString wordsOf(const QJsonObject &toolCall)
{
    QJsonObject input = toolCall["input"_L1].toObject();
    QStringList words{toolCall["name"_L1].toString()};
    // take() removes each part from the input, so that the loop over the rest doesn't name it a
    // second time.
    for (const auto part : {"description"_L1, "command"_L1, "file_path"_L1, "content"_L1})
        words << input.take(part).toString();
    words << marked(input.take("old_string"_L1).toString(), u'-')
          << marked(input.take("new_string"_L1).toString(), u'+');
    // Replacing all occurrences is worth telling only if it is on; otherwise the flag would just
    // add a line.
    if (!input["replace_all"_L1].toBool())
        input.remove("replace_all"_L1);
    for (auto part = input.constBegin(); part != input.constEnd(); ++part) {
        const QJsonValue value = *part;
        const bool isNested = value.isObject() || value.isArray();
        words << part.key() + ": "_L1
                + (isNested ? QString::fromUtf8(Json::text(value)) : value.toVariant().toString());
    }
    words.removeAll(QString());
    return words.join(u'\n');
}

/// Reads a transcript from its end, so that an answer is met before the question that it settles.
class BackwardReader
{
public:
    // Must be called with the lines from newest to oldest, as it changes the state below. Gives a
    // message only if something is left to show, but calls and results count even if it gives
    // none.
    std::optional<SessionChatMessage> read(const QJsonObject &line);

    QStringList openCalls;
    QJsonArray openQuestions;

private:
    // Ids of the calls whose results were met in newer lines.
    QSet<QString> m_answered;
    bool m_hasGoneOn = false; ///< another tool was called
    bool m_isPrompted = false; ///< so a call before that has ended, also one without a result: its agent was killed
};

std::optional<SessionChatMessage> BackwardReader::read(const QJsonObject &line)
{
    const QString role = roleOf(line);
    const bool isUser = role == "user"_L1 || role == "user_input"_L1;
    if (!isUser && role != "assistant"_L1)
        return std::nullopt;

    QStringList plain;
    QStringList questions;
    QSet<QString> results;
    const QList<QJsonObject> blocks = contentBlocks(messageOf(line)["content"_L1]);
    // Blocks are walked backwards too, so a later call in the same line is met first. Prepending
    // then restores the reading order.
    for (const QJsonObject &block : blocks | std::views::reverse) {
        const QString type = block["type"_L1].toString(u"text"_s).toLower();
        if (type == "tool_result"_L1) {
            results << block["tool_use_id"_L1].toString(block["toolUseId"_L1].toString()).trimmed();
        } else if (type != "tool_use"_L1 && type != "tool_call"_L1) {
            plain.prepend(isUser ? withoutPasteTags(textPiece(block, type)) : textPiece(block, type));
        } else if (const auto question = ClaudeTranscriptQuestions::blockingQuestion(block)) {
            // A question is open only if it has no result and no ordinary tool was called after
            // it, since such a call shows that the agent no longer waits.
            if (!m_hasGoneOn && !m_answered.contains(trimmedText(block["id"_L1]))) {
                questions.prepend(*question);
                for (const QJsonValue &each : block["input"_L1]["questions"_L1].toArray())
                    openQuestions << each;
            }
        } else {
            m_hasGoneOn = true;
            if (!m_isPrompted && !m_answered.contains(trimmedText(block["id"_L1])))
                openCalls.prepend(wordsOf(block));
        }
    }
    // Without this, one result that lacks an id would make each older call without an id look
    // answered.
    results.remove(QString());
    m_answered += results;

    const bool isMarked = std::ranges::any_of(injectedMarks, [&](auto mark) { return line[mark].toBool(); });
    plain.removeIf([&](const QString &piece) {
        const auto begins = [&](QStringView beginning) { return piece.startsWith(beginning); };
        return piece.isEmpty() || (isUser && (isMarked || std::ranges::any_of(injectedBeginnings, begins)));
    });
    // A line with nothing but tool results also has the user's role. It must leave here, before
    // m_isPrompted is set, or calls still running beside a finished one would be taken for ended.
    // Injected text leaves here for the same reason.
    if (plain.isEmpty() && questions.isEmpty())
        return std::nullopt;
    m_isPrompted |= isUser;
    return SessionChatMessage{.id = CardDetails::lastingId(line["uuid"_L1].toString()),
                              .isUser = isUser,
                              .text = (plain + questions).join(u'\n'),
                              .pendingBlockingTool = !isUser && !questions.isEmpty(),
                              .isFailure = line["isApiErrorMessage"_L1].toBool()};
}

// Goes from the oldest line of the tail to the newest, so it is the first model named within that
// tail, not necessarily the first of the session. The search for "model" in the raw text spares
// parsing most other lines.
std::optional<QString> firstModel(const QList<QByteArrayView> &newestFirst)
{
    for (const QByteArrayView text : newestFirst | std::views::reverse) {
        if (!text.contains(R"("model")"))
            continue;
        const QJsonObject line = JsonLines::object(text);
        const QString model = trimmedText(messageOf(line)["model"_L1]);
        if (!model.isEmpty() && model != "<synthetic>"_L1 && !roleOf(line).isEmpty())
            return model;
    }
    return std::nullopt;
}

/// The user's last prompt, which soon lies far back in the transcript: Claude Code repeats it all the time.
std::optional<QString> repeatedPrompt(const QList<QByteArrayView> &newestFirst)
{
    for (const QByteArrayView text : newestFirst) {
        const QJsonObject line = text.contains(R"("last-prompt")") ? JsonLines::object(text) : QJsonObject();
        if (const QString prompt = withoutPasteTags(line["lastPrompt"_L1].toString());
            line["type"_L1] == "last-prompt"_L1 && !prompt.isEmpty())
            return prompt;
    }
    return std::nullopt;
}

} // namespace

QJsonObject ClaudeTranscriptQuestions::messageOf(const QJsonObject &line)
{
    // A prompt that was given during a turn.
    if (const QJsonValue attachment = line["attachment"_L1]; attachment["type"_L1] == "queued_command"_L1)
        return {{"role"_L1, "user"_L1}, {"content"_L1, attachment["prompt"_L1]}};
    // Without a message object, the line itself is taken to hold role and content.
    return line["message"_L1].toObject(line);
}

QString ClaudeTranscriptQuestions::withoutPasteTags(QString text)
{
    // The space around a tag goes with it, so a paste in the middle of a sentence ends up on lines
    // of its own, without blank ones added.
    static const Expression tag(uR"(\s*</?pasted_content(?: [^>]*)?>\s*)");
    return text.replace(tag, u"\n"_s).trimmed();
}

ClaudeTranscriptQuestions::Parsed ClaudeTranscriptQuestions::parse(QByteArrayView jsonl)
{
    const QList<QByteArrayView> lines = JsonLines::newestFirst(jsonl);
    Parsed parsed{.model = firstModel(lines)};
    BackwardReader reader;
    // Stops at the third message, so questions and calls further back are not seen, even if they
    // have no result.
    for (auto line = lines.begin(); line != lines.end() && parsed.messages.size() < keptMessages; ++line) {
        if (const auto message = reader.read(JsonLines::object(*line)))
            parsed.messages.prepend(*message);
    }
    const QJsonArray &open = reader.openQuestions;
    // An answer can be taken only if exactly one question is open and it allows a single choice;
    // two questions in one call already rule it out.
    parsed.takesAnswer = open.size() == 1 && !open[0]["multiSelect"_L1].toBool();
    const bool asks = std::ranges::any_of(parsed.messages, &SessionChatMessage::pendingBlockingTool);
    // While a question is pending, the card waits for that, so open calls are not reported as
    // well.
    if (!asks)
        parsed.openCalls = reader.openCalls.join(u"\n\n"_s);
    if (std::ranges::none_of(parsed.messages, &SessionChatMessage::isUser)) {
        if (const auto prompt = repeatedPrompt(lines)) {
            // Makes room so that the total stays at three: of three messages by the agent the
            // oldest is dropped, while one or two are all kept.
            parsed.messages = parsed.messages.last(std::min(parsed.messages.size(), keptMessages - 1));
            parsed.messages.prepend({.isUser = true, .text = *prompt});
        }
    }
    return parsed;
}

std::optional<QString> ClaudeTranscriptQuestions::blockingQuestion(const QJsonObject &toolCall,
                                                                   Transcripts::Choices choices)
{
    const QString name = normalizedToolName(toolCall["name"_L1].toString());
    if (!Text::isAmong(name, blockingToolNames))
        return std::nullopt;

    // If the call has no input object, the fields are looked for in the call itself.
    const QJsonObject input = toolCall["input"_L1].toObject(toolCall);
    QStringList questions;
    for (const QJsonValue &entry : input["questions"_L1].toArray())
        questions << Transcripts::questionWithChoices(entry, choices);
    questions.removeAll(QString());
    if (!questions.isEmpty())
        return questions.join(u'\n');
    if (const QString question = trimmedText(input["question"_L1]); !question.isEmpty())
        return question;
    // A plan needs approval even if the call has no question text. Another blocking tool without
    // any text yields none, and the reader then treats it as an ordinary call.
    if (name == "exitplanmode"_L1)
        return u"Approve this plan before I continue?"_s;
    return std::nullopt;
}
