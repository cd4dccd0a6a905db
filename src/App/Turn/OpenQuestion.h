#pragma once

#include "Agent/Tools/ToolHost.h"
#include "App/Turn/TurnRequest.h"
#include "Platform/Pending.h"

#include <QPointer>
#include <QUuid>

#include <memory>
#include <stop_token>

class ChatState;

/// One question, from its asking to its last answer. While a card asks about its calls it pauses, and the chat is free
/// for others. Once the user has answered the card, another turn takes the next answer.
class OpenQuestion : public std::enable_shared_from_this<OpenQuestion>
{
public:
    struct Next
    {
        TurnAnswer answer;
        bool isLast = true;
    };

    OpenQuestion(ChatState &chat, TurnRequest request);

    const TurnRequest request;
    /// The latest ones.
    QStringList toolsUsed() const;
    bool mayHaveReachedAgent() const;

    std::stop_token token() const { return m_stop.get_token(); }
    bool isStopped() const { return m_stop.stop_requested(); }
    /// Takes the question's card away, and has the chat tell what was done until then.
    void stop();
    /// For the application's end: stops it without a word in the chat.
    void abandon() { m_stop.request_stop(); }

    /// For the turn that shows it in the chat's `line`. That turn's end is the question's, too, if it has not answered
    /// yet.
    [[nodiscard]] QCoro::Task<Next> next(QUuid line, std::stop_token turn);
    /// There is an answer, or will be, and nobody shows it.
    bool needsTurn() const { return !m_isShown && (isAtWork() || !m_answers.isEmpty()); }
    /// It waits for nobody but the brain and the tools.
    bool isAtWork() const { return !isStopped() && !m_isOver && m_card.isEmpty(); }
    bool isDone() const { return isStopped() || (m_isOver && m_answers.isEmpty()); }
    /// The id of the card that asks whether the question may go on; else empty.
    const QString &card() const { return m_card; }

    // For whoever looks for the answer.
    void answer(const Next &next);
    void showProgress(const QString &status) const;
    void noteTool(const QString &tool);
    void noteChange(const QString &change);
    void noteLook(const QString &look);
    QCoro::Task<RivuderoToolLoop::Consent> confirm(QList<PendingInvocation> calls, TurnAnswer soFar);
    QCoro::Task<> untilShown();

private:
    const QPointer<ChatState> m_chat;
    std::stop_source m_stop;
    QUuid m_line; ///< of its latest answer
    bool m_isShown = false;
    bool m_isOver = false;
    Pending<bool> m_shown;
    QList<Next> m_answers; ///< that nobody has taken
    Pending<bool> m_answered;
    QStringList m_toolsUsed;
    QStringList m_changes; ///< that no answer has told
    QString m_card;
};
