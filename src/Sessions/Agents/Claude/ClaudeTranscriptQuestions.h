#pragma once

#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/SessionChatMessage.h"

#include <QJsonObject>
#include <QList>

#include <optional>

/// What a card shows of a transcript of Claude Code, with the questions that nobody has answered yet.
namespace ClaudeTranscriptQuestions {

inline constexpr qsizetype keptMessages = 3;

struct Parsed
{
    std::optional<QString> model;
    QList<SessionChatMessage> messages; ///< the last few, oldest first
    bool takesAnswer = false; ///< it has asked one question, with one answer
    QString openCalls = {}; ///< those without a result, in full, oldest first
};

/// The first line may be cut, and the last one unfinished.
Parsed parse(QByteArrayView jsonl);

/// The part of a line that has role and content. A prompt that was given during a turn is brought into that form.
QJsonObject messageOf(const QJsonObject &line);
/// Claude Code marks a long paste in the user's text.
QString withoutPasteTags(QString text);

/// What a call of a tool asks the user; none if that tool does not wait for anybody.
std::optional<QString> blockingQuestion(const QJsonObject &toolCall,
                                        Transcripts::Choices choices = Transcripts::Choices::Named);

} // namespace ClaudeTranscriptQuestions
