#pragma once

#include "App/Activity/StatusHold.h"
#include "Platform/StopScope.h"
#include "Voice/TalkSurface.h"

#include <QCoroTask>
#include <QDateTime>
#include <QObject>

class AppState;
class TalkState;

/// What the user asks aloud while the assistant is still at work on the last question, or connects. Each waits for its
/// turn.
class NextQuestion : public QObject
{
public:
    NextQuestion(AppState &app, TalkState &talk);
    ~NextQuestion() override;

    void begin(TalkSurface surface);
    void end();
    bool isBeingSpoken() const { return m_isHeld; }
    /// Drops the question that is being spoken.
    void discard();
    void dropAll();

private:
    struct Question
    {
        QString recording;
        QDateTime saidAt;
    };

    QCoro::Task<> keep();
    void askIfDue();
    void showWaiting();

    AppState &m_app;
    TalkState &m_talk;
    bool m_isHeld = false;
    TalkSurface m_surface = TalkSurface::Island; ///< of the latest press
    QList<Question> m_waiting;
    StatusHold m_line;
    StopScope m_life;
};
