#pragma once

#include "App/Chat/OpenAnswer.h"
#include "Channels/ChatTurnOrigin.h"
#include "Language/TurnAnswer.h"
#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QDateTime>
#include <QString>
#include <QUuid>

#include <optional>

class AppState;

/// A spoken turn in the chat: the user's line, the open answer, and the search for that answer. While another turn has
/// the open answer, this one waits.
class TalkTurn
{
public:
    explicit TalkTurn(AppState &app) : m_app(app) {}

    /// Shows the user's line at once, as "…" if no word is known yet.
    void commitPTTUserToChatOnRelease(const QString &seed);
    /// For a question that has waited: a card that has come since isn't what it answers.
    void noteSaidAt(const QDateTime &time) { m_saidAt = time; }
    /// Words that are still being spoken go to the composer, unless the user has typed something there.
    void ingestPartialTranscript(const QString &text);
    /// Fills the user's line; may be called again for the same turn. Without words, the turn leaves the chat. While
    /// they are under review the line stays "…": the brain is told of the chat.
    void finalizePTTUserTranscript(const QString &transcript);
    /// The reply; empty if there is nothing to say, or the turn has ended meanwhile.
    [[nodiscard]] QCoro::Task<TurnAnswer> rivuderoAgentTurn(QString userText);
    /// Shows the turn's reply, which is about to be spoken.
    void publishLocalPTTAssistantTranscript(const TurnAnswer &answer);
    /// Shows a line that is spoken outside a turn.
    void publishAnnouncement(const QString &text);
    /// For a model that has answered, whether or not the chat was free for it.
    void publishRealtimeAnswer(const TurnAnswer &answer);

    /// Others may ask until `finalizePTTUserTranscript` is called again.
    void freeChat();
    /// The turn is over: what still works for it is stopped, the chat is free for the next question, and its "…" lines
    /// go. Words that have been streamed stay.
    void abandon();

private:
    void openPTTTurnIfNeeded();
    void endPTTTurnChrome();
    void writeUserLine(const QString &text);
    void attachScreenshots();
    void takeBackPartialTranscript();
    void showThinking(const QString &statusLine);
    void openAnswerLine();

    AppState &m_app;
    bool m_isOpen = false;
    std::optional<QUuid> m_pendingUserLine;
    OpenAnswer m_answer;
    std::optional<QDateTime> m_saidAt;
    QString m_partialInComposer;
    QString m_notedWords; ///< this turn's, in the activity list
    StopScope m_turn;
};
