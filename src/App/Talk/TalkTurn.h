#pragma once

#include "Channels/ChatTurnOrigin.h"
#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QString>
#include <QUuid>

#include <optional>

class AppState;

/// A spoken turn in the chat: the user's line, the open line of the answer, and the search for that answer.
/// While a typed or remote turn runs, the open line and the busy flag are that turn's, and the spoken one waits.
class TalkTurn
{
public:
    explicit TalkTurn(AppState &app) : m_app(app) {}

    /// Shows the user's line at once, as "…" if no word is known yet.
    void commitPTTUserToChatOnRelease(const QString &seed);
    /// Words that are still being spoken go to the composer, unless the user has typed something there.
    void ingestPartialTranscript(const QString &text);
    /// Fills the user's line; may be called again for the same turn. Without words, the turn leaves the chat. While they
    /// are under review the line stays "…": the brain is told of the chat.
    void finalizePTTUserTranscript(const QString &transcript);
    /// The reply; empty if there is nothing to say, or the turn has ended meanwhile.
    [[nodiscard]] QCoro::Task<QString> rivuderoAgentTurn(QString userText);
    /// Shows a reply that is about to be spoken.
    void publishLocalPTTAssistantTranscript(const QString &text);
    /// The same for a line outside a turn, which leaves the open line of a running one alone.
    void publishAnnouncement(const QString &text);

    /// Others may ask until `finalizePTTUserTranscript` is called again.
    void freeChat();
    /// The turn is over: what still works for it is stopped, and the chat is free for the next question.
    void endPTTTurnChrome();
    /// The same, and its "…" lines go. Words that have been streamed stay.
    void abandon();

private:
    void openPTTTurnIfNeeded();
    void writeUserLine(const QString &text);
    void attachScreenshots();
    void takeBackPartialTranscript();
    void showThinking(const QString &statusLine);
    void openAnswerLine();
    bool isDrillTurn() const;
    bool isChatTaken() const;
    QCoro::Task<> waitForChat(std::stop_token stop);
    QCoro::Task<QString> askAgent(QString userText, std::stop_token stop);

    AppState &m_app;
    bool m_isOpen = false;
    std::optional<QUuid> m_pendingUserLine;
    QString m_partialInComposer;
    QString m_notedWords; ///< this turn's, in the activity list
    StopScope m_turn;
};
