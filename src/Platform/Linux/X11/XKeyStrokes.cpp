/*
 * Holds back the release of a repeating key for a few milliseconds, so that a press following at
 * once can turn the pair into a repeat; all other strokes are reported straight away, after any
 * release still waiting.
 */
#include "Platform/Linux/X11/XKeyStrokes.h"

#include "Platform/Facilities/Clock.h"
#include "Platform/Linux/X11/KeyMap.h"

using namespace std::chrono_literals;

/// An X server in a window repeats a held key as releases and presses. Each press comes so soon after the release.
static constexpr auto repeatGap = 5ms;

void XKeyStrokes::press(quint8 xKey, quint32 time)
{
    // A release at 1000 and a press of the same key at 1003 are one repeat: the release is dropped
    // and the key stays held.
    if (m_release && m_release->xKey == xKey && time - m_release->time <= repeatGap.count())
        m_release.reset();
    reportRelease();

    if (m_held[xKey]) {
        report(xKey, Stroke::Repeat, time);
        return;
    }
    m_held[xKey] = true;
    m_swallowed[xKey] = report(xKey, Stroke::Down, time);
}

void XKeyStrokes::release(quint8 xKey, quint32 time)
{
    reportRelease();
    if (!m_held[xKey])
        return;
    m_release = Release{xKey, time};
    if (!KeyMap::repeats(xKey)) {
        reportRelease();
        return;
    }
    // The copy tells the timer whether its own release is still the one waiting.
    m_clock.after(repeatGap, this, [this, waiting = m_release] {
        if (m_release == waiting)
            reportRelease();
    });
}

void XKeyStrokes::reportRelease()
{
    if (const auto released = std::exchange(m_release, std::nullopt)) {
        m_held[released->xKey] = false;
        report(released->xKey, Stroke::Up, released->time);
    }
}

bool XKeyStrokes::report(quint8 xKey, Stroke stroke, quint32 time)
{
    return Keys::report(KeyMap::keyCode(xKey), stroke, time / 1000.0);
}
