/*
 * Turns the end of a chat history into the few messages, the topic and the subtitle that a card
 * shows. Each record's text is extracted, stripped of added elements and dropped if nothing worth
 * showing remains; the rest is shortened by role. The topic and subtitle work on the messages so
 * gained, not on the file. The command of a pending tool call is read from the file separately.
 */
#include "Sessions/Agents/Grok/GrokChat.h"

#include "Platform/Json.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/JsonLines.h"
#include "Platform/Text.h"
#include "Sessions/Discovery/Transcripts.h"

#include <QJsonArray>

using namespace Qt::StringLiterals;

static constexpr qint64 tailBytes = 262'144;
static constexpr qsizetype keptMessages = 4;
static constexpr QStringView addedElements[] = {
    u"system-reminder", u"image_files",   u"user_info",    u"git_status",      u"task_completion_discipline",
    u"goal-state",      u"action_safety", u"tool_calling", u"background_tasks"};

static QString extractGrokMessageText(const QJsonValue &content)
{
    QStringList pieces;
    for (const QJsonValue &block : content.toArray()) {
        // A block without a type counts as text.
        const bool isText =
            Text::isAmong(block["type"_L1].toString(u"text"_s), {u"text", u"input_text", u"output_text"});
        if (isText && block["text"_L1].isString())
            pieces << block["text"_L1].toString();
    }
    // Content that is a plain string is returned as it is. The joined pieces are only the default
    // for content that isn't a string.
    return content.toString(pieces.join(u'\n'));
}

static void removeElements(QString &text, QStringView name)
{
    const QString opening = u"<%1>"_s.arg(name);
    const QString closing = u"</%1>"_s.arg(name);
    // The search goes on at the same place, because the removal moves the rest of the text there:
    // "a<x>b</x>c" becomes "ac". An element that is never closed stays, with all that follows it.
    for (qsizetype start = text.indexOf(opening); start >= 0; start = text.indexOf(opening, start)) {
        const qsizetype end = text.indexOf(closing, start);
        if (end < 0)
            return;
        text.remove(start, end + closing.size() - start);
    }
}

/// Without what Grok adds for the model; empty if nothing remains.
static QString displayText(const QString &text)
{
    QString result = Transcripts::userQuery(text);
    for (const QStringView name : addedElements)
        removeElements(result, name);
    result = result.trimmed();
    // Text that still begins and ends with angle brackets is taken for markup. Text of two
    // characters or fewer, such as "ok", is dropped too.
    const bool isMarkup = result.startsWith(u'<') && result.endsWith(u'>');
    return isMarkup || !Text::isLongerThan(result, 2) ? QString() : result;
}

TranscriptTail GrokChat::parseGrokChatHistoryUncached(const QString &path)
{
    const QByteArray tail = Files::lastBytes(path, tailBytes);
    QList<SessionChatMessage> messages;
    for (const QByteArrayView line : JsonLines::newestFirst(tail)) {
        // Only messages that are kept count, so skipped records don't use up the four places.
        // Reading runs backwards, and prepending restores the order of the conversation.
        if (messages.size() == keptMessages)
            break;
        // This only preselects: a tool result that quotes "user" passes, and the parsed type
        // decides below.
        if (!line.contains(R"("user")") && !line.contains(R"("assistant")"))
            continue; // most bytes are results of tools, and not worth parsing
        const QJsonObject record = JsonLines::object(line);
        const bool isUser = record["type"_L1] == "user"_L1;
        if ((!isUser && record["type"_L1] != "assistant"_L1) || record["synthetic_reason"_L1].isString())
            continue;
        const QString text = displayText(extractGrokMessageText(record["content"_L1]));
        if (!text.isEmpty())
            messages.prepend(
                {.isUser = isUser, .text = isUser ? Text::clipped(text, 280) : Transcripts::shortened(text, 2400)});
    }
    return {.messages = messages};
}

QString GrokChat::calledCommand(const QString &path)
{
    const QByteArray tail = Files::lastBytes(path, tailBytes);
    // Only the newest line matters: the first pass either breaks or returns. Once anything follows
    // the call, there is no command to show.
    for (const QByteArrayView line : JsonLines::newestFirst(tail)) {
        const QJsonArray calls = JsonLines::object(line)["tool_calls"_L1].toArray();
        if (calls.size() != 1) // nothing tells which of several waits
            break;
        // The arguments are JSON inside a string, hence the second parse. Without a "command" the
        // result is empty.
        return Json::parse(calls[0]["arguments"_L1].toString().toUtf8())["command"_L1].toString();
    }
    return {};
}

QString GrokChat::sanitizeGrokDisplayText(const QString &text, qsizetype maxChars)
{
    return Text::clipped(displayText(text), maxChars);
}

QString GrokChat::topic(const QString &title, const QList<SessionChatMessage> &messages)
{
    // The messages run from old to new, so the reverse search finds the user's latest.
    const auto prompt = std::ranges::find_if(messages.rbegin(), messages.rend(), &SessionChatMessage::isUser);
    return title.isEmpty() && prompt != messages.rend() ? prompt->text : title;
}

std::optional<QString> GrokChat::grokSubtitle(const QString &title, const QList<SessionChatMessage> &messages)
{
    QString text = topic(title, messages);
    // Reached without a title or a user's message, so the last message is one of the assistant's.
    if (text.isEmpty() && !messages.isEmpty())
        text = messages.last().text;
    return text.isEmpty() ? std::nullopt : std::optional(Text::clippedLine(text, 72));
}
