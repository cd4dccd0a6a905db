#pragma once

#include "App/Activity/StatusHold.h"
#include "Platform/StopScope.h"
#include "Voice/TalkSurface.h"

#include <QCoroTask>
#include <QObject>

#include <chrono>

class AppState;
class TalkState;

/// Questions that the user speaks while the assistant is still at work on his last one, or connects. Each waits for its
/// turn.
class NextQuestion : public QObject
{
public:
    NextQuestion(AppState &app, TalkState &talk);
    ~NextQuestion() override;

    void begin(TalkSurface surface);
    /// A mere tap asks to cancel the question under way.
    void end(std::chrono::duration<double> held);
    bool isBeingSpoken() const { return m_isHeld; }
    /// The one that is being spoken.
    void discard();
    /// A question that was recorded before.
    void ask(const QString &wavPath, TalkSurface surface);
    void dropAll();
    /// Asks none of those that wait before the user wants it. The answer tells him how; empty if none waits.
    QString putOff();

    /// Beside a question that GPT Realtime hears while it is spoken, as the connection may break before the answer.
    void beginCopy(TalkSurface surface);
    QCoro::Task<> endCopy();
    /// Of a question that it hears from a recording.
    void keepCopy(const QString &wavPath);
    void dropCopy();

private:
    struct Waiting
    {
        QString wavPath;
        TalkSurface surface;
    };

    QCoro::Task<> keep();
    void askIfDue();
    void seeToCopy();
    void showWaiting();

    AppState &m_app;
    TalkState &m_talk;
    bool m_isHeld = false;
    TalkSurface m_surface = TalkSurface::Island;
    QList<Waiting> m_waiting;
    bool m_isCopying = false;
    QString m_copy;
    StatusHold m_line;
    StopScope m_life;
};
