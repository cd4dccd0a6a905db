/*
 * Measures an opening from the moment the island expands until the frame driver snaps. A beat that
 * restarts itself on the main thread shows how long that thread was blocked, and the window's
 * swapped frames show how evenly it was drawn. Closing the island early cancels the beat and with
 * it the report.
 */
#include "Notch/Window/ExpansionTrace.h"

#include "App/Island/IslandState.h"
#include "App/Panel/PanelFrameDriver.h"
#include "Platform/Log.h"

#include <QQuickWindow>
#include <QScreen>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

ExpansionTrace::ExpansionTrace(QQuickWindow &window, const PanelFrameDriver &driver, const IslandState &island,
                               Clock &clock)
    : QObject(&window), m_window(window), m_clock(clock)
{
    connect(&island, &IslandState::surfaceChanged, this, [this, &island] {
        if (island.isExpanded())
            begin();
        else
            m_beat.cancel();
    });
    connect(&driver, &PanelFrameDriver::snapped, this, &ExpansionTrace::end);
    // The time is taken on the render thread, hence the direct connection. Only the counting is
    // queued to the main thread, whose delays would otherwise make frames look late.
    const auto onRenderThread = [this] {
        QMetaObject::invokeMethod(this, [this, shownAt = m_clock.elapsed()] { noteFrame(shownAt); });
    };
    connect(&window, &QQuickWindow::frameSwapped, this, onRenderThread, Qt::DirectConnection);
}

void ExpansionTrace::begin()
{
    m_lastBeat = m_lastFrame = m_clock.elapsed();
    m_longestStall = {};
    m_frames = m_lateFrames = 0;
    beat();
}

void ExpansionTrace::beat()
{
    noteStall();
    m_beat.start(m_clock, 1ms, [this] { beat(); });
}

void ExpansionTrace::noteStall()
{
    const auto now = m_clock.elapsed();
    m_longestStall = std::max(m_longestStall, now - std::exchange(m_lastBeat, now));
}

/// A frame is late when the display has shown the one before it twice.
bool ExpansionTrace::isLate(Clock::Duration shownAt) const
{
    // At 60 Hz a period is about 16.7 ms, so a gap of more than 25 ms is late.
    const auto period = 1s / m_window.screen()->refreshRate();
    return shownAt - m_lastFrame > 1.5 * period;
}

void ExpansionTrace::noteFrame(Clock::Duration shownAt)
{
    ++m_frames;
    if (isLate(shownAt))
        ++m_lateFrames;
    m_lastFrame = shownAt;
}

void ExpansionTrace::end()
{
    // The waiting beat also marks a running trace: without one, a snap logs nothing.
    if (!m_beat.isWaiting())
        return;
    m_beat.cancel();
    // Counts the time since the last beat, which may be the longest stall.
    noteStall();
    if (isLate(m_clock.elapsed())) // the frame that is still being drawn
        ++m_lateFrames;
    log(u"[Perf] expansion frames=%1 late=%2 stall=%3 ms"_s.arg(m_frames)
            .arg(m_lateFrames)
            .arg(m_longestStall.count()));
}
