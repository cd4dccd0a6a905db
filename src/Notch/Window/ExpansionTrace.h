#pragma once

#include "Platform/DelayedWork.h"

#include <QObject>

class IslandState;
class PanelFrameDriver;
class QQuickWindow;

/// Logs how smoothly each opening of the island was drawn: "[Perf] expansion frames=15 late=0 stall=3 ms". It ends with
/// the window, whose render thread calls it until then.
class ExpansionTrace : public QObject
{
public:
    ExpansionTrace(QQuickWindow &window, const PanelFrameDriver &driver, const IslandState &island, Clock &clock);

private:
    void begin();
    void beat();
    void noteStall();
    bool isLate(Clock::Duration shownAt) const;
    void noteFrame(Clock::Duration shownAt);
    void end();

    const QQuickWindow &m_window;
    Clock &m_clock;
    DelayedWork m_beat; ///< called each millisecond, and late by as much as the main thread was busy
    Clock::Duration m_lastBeat{}, m_lastFrame{}, m_longestStall{};
    int m_frames = 0;
    int m_lateFrames = 0;
};
