#pragma once

#include "Platform/Linux/X11/XConnection.h"

#include <QHash>

#include <chrono>

/// Which program a window is of, and who has opened it.
class WindowOrigin
{
public:
    using Time = std::chrono::milliseconds; ///< since any start
    static constexpr Time settlingTime{3000}; ///< a program may show more than one window as it starts

    explicit WindowOrigin(XConnection &x);

    /// One program's windows have ids in a row.
    bool isOfSameProgram(xcb_window_t one, xcb_window_t other) const;
    /// See `OpeningMark`.
    QString mark(xcb_window_t window) const;
    xcb_atom_t markName() const { return m_startupId; }

    void noteShown(xcb_window_t window, Time now);
    /// Not if he is in another window of that opening, or has seen one: the next he may have opened himself.
    bool isOpenedByUs(xcb_window_t window, xcb_window_t his, Time now) const;
    /// A question, as for a password, or the first window of a program that has just been started. What the session bus
    /// starts may be for us.
    bool isOfOthers(xcb_window_t window) const;

private:
    XConnection &m_x;
    const quint32 m_ownPart; ///< of a window's id
    const xcb_atom_t m_startupId, m_leader;
    QHash<QString, Time> m_openings; ///< by their marks, and since when each has a window
};
