/*
 * Collects a session's last few messages within limits of number and length. `append` expects them
 * oldest first; `addEarlierPrompt` comes after the last `append`, as it acts only if no user
 * message was kept, and puts the one it finds in front.
 */
#include "Sessions/Discovery/CLI/CLITranscript.h"

#include "Platform/Storage/Files.h"
#include "Platform/Storage/JsonLines.h"
#include "Platform/Text.h"
#include "Sessions/Discovery/Transcripts.h"

using namespace Qt::StringLiterals;

// With a window of 96 kB these are 384 kB, 1.5 MB and 6 MB.
constexpr qint64 longTurns[] = {4 * CLITranscript::window, 16 * CLITranscript::window, 64 * CLITranscript::window};
constexpr qsizetype keptMessages = 4, longestPrompt = 280;

void CLITranscript::setIfNamed(std::optional<QString> &member, const QJsonValue &value)
{
    if (const QString text = value.toString().trimmed(); !text.isEmpty())
        member = text;
}

void CLITranscript::append(SessionChatMessage message)
{
    if (message.text.isEmpty())
        return;
    message.text =
        message.isUser ? Text::first(message.text, longestPrompt) : Transcripts::shortened(message.text, 2400);
    messages << std::move(message);
    if (messages.size() > keptMessages) {
        // After prompt, a, b, c, d the only prompt is first, so a goes and the prompt stays. With
        // a second prompt among them, the first goes.
        const bool isLastPrompt =
            std::ranges::count(messages, true, &SessionChatMessage::isUser) == 1 && messages.constFirst().isUser;
        messages.removeAt(isLastPrompt ? 1 : 0);
    }
}

/// What the user wrote last in that part of a transcript. `member` is where a line has its message.
static QString lastPrompt(const QByteArray &turn, QLatin1StringView member)
{
    for (const QByteArrayView text : JsonLines::newestFirst(turn)) {
        // A cheap test that spares parsing most lines. The words may stand deeper in the line, so
        // the role is checked again below.
        if (!text.contains(R"("role":"user")"))
            continue;
        const QJsonValue message = JsonLines::object(text)[member];
        const QString prompt = Transcripts::extractTextContent(message["content"_L1]);
        if (message["role"_L1] == "user"_L1 && !prompt.isEmpty() && !Transcripts::isInjected(prompt))
            return prompt;
    }
    return {};
}

void CLITranscript::addEarlierPrompt(const QString &path, QLatin1StringView member)
{
    if (std::ranges::any_of(messages, &SessionChatMessage::isUser))
        return;
    QString prompt;
    for (const qint64 size : longTurns) {
        // A larger part is read only if the smaller ones had no prompt.
        if (prompt.isEmpty())
            prompt = lastPrompt(Files::lastBytes(path, size), member);
    }
    if (!prompt.isEmpty())
        messages.prepend({.isUser = true, .text = Text::first(prompt, longestPrompt)});
}
