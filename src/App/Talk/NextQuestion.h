#pragma once

#include "App/Activity/StatusHold.h"
#include "Platform/StopScope.h"
#include "Voice/TalkSurface.h"

#include <QCoroTask>
#include <QObject>

class AppState;
class TalkState;

/// A question that the user speaks while the assistant is still at work on the last one, or connects. It waits for its
/// turn; one that is spoken meanwhile takes its place. "Stop" doesn't wait.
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
    QCoro::Task<> keep();
    QCoro::Task<> lookForRefusal(QString recording);
    void askIfDue();
    void showWaiting();

    AppState &m_app;
    TalkState &m_talk;
    bool m_isHeld = false;
    TalkSurface m_surface = TalkSurface::Island; ///< of the latest press
    QString m_waiting; ///< its recording
    StatusHold m_line;
    StopScope m_life;
};
