#pragma once

#include "Platform/Facilities/Windows.h"

#include <QThread>

#include <atomic>
#include <chrono>
#include <functional>
#include <memory>

/// Keeps the keys where the user writes while other windows come to the front. A stroke that would reach such a window
/// waits in the server until it is sent back, so none is lost, however late that happens. It has a thread and a line to
/// the server of its own, since a program that hangs must not hold anybody's keyboard.
class XKeyGuard
{
public:
    /// Called in that thread with the window that had the keys for a moment, and the active one before it.
    using Returned = std::function<void(WindowId taker, WindowId former)>;

    using Time = std::chrono::milliseconds;
    using Now = std::function<Time()>;
    static Time sinceStart();
    /// Any; none if we have none.
    static WindowId ownWindow();

    XKeyGuard(Windows::KeysStay stay, Returned returned, Now now = sinceStart, WindowId own = ownWindow());
    ~XKeyGuard();
    Q_DISABLE_COPY_MOVE(XKeyGuard)

    /// The work is over, and only its late windows may take no keys. From now on it is the user who asks for others by a
    /// click on something of ours, or the next work turns to one to type there.
    void endWork();
    bool hasEnded() const { return m_hasEnded; }
    /// As if he had clicked into it.
    void turnTo(WindowId window);
    /// He has the keys there, and may still wait for what we open: the island has closed.
    void passTo(WindowId window);
    /// Likewise for those that we open from now on.
    void turnToNext();
    /// What we activate while he writes can as well only be raised, so that the keys need not come back.
    bool refusesAll() const { return m_stay == Windows::KeysStay::Always && !hasEnded() && m_isWriting; }
    /// That window is not watched until this is called with another one, or none. It holds by the time this returns.
    void leaveOut(WindowId window);

private:
    const Windows::KeysStay m_stay;
    std::function<void(WindowId)> m_leaveOut, m_turnTo, m_passTo; ///< in the thread
    QObject *m_inThread = nullptr;
    std::atomic<Time> m_hisSince = Time::max(); ///< the windows that we open
    std::atomic_bool m_hasEnded = false;
    std::atomic_bool m_isWriting = true; ///< unless his last press was no letter
    std::unique_ptr<QThread> m_thread;
};
