#pragma once

#include "Platform/Facilities/KeyEvent.h"
#include "Platform/Linux/X11/XConnection.h"

#include <QHash>

#include <mutex>

/// Key presses that reach no window. A connection that grabs a key gets no raw events of it any more. So this has a
/// connection of its own, and that of `XKeys` still gets them.
class XKeyGrabs
{
public:
    struct Press
    {
        quint8 xKey;
        uint16_t modifiers; ///< exactly these must be held
        bool operator==(const Press &) const = default;
    };

    /// X counts Caps Lock and Num Lock as modifiers, but a shortcut doesn't depend on them.
    static constexpr int locks = XCB_MOD_MASK_LOCK | XCB_MOD_MASK_2;

    /// Replaces the owner's former presses.
    void set(const void *owner, const QList<Press> &presses);
    static uint16_t maskOf(ModifierFlags flags);

    /// For keys that Brillhaven itself presses, and which are meant for a window: if one of `xKeys` is grabbed, no key
    /// is while this object lives.
    class Pause
    {
    public:
        Pause(XKeyGrabs &grabs, const QList<quint8> &xKeys);
        ~Pause();
        Q_DISABLE_COPY_MOVE(Pause)

    private:
        XKeyGrabs &m_grabs;
        const std::scoped_lock<std::mutex> m_lock;
        bool m_isNeeded;
    };

private:
    void grab();
    void ungrab();
    void waitForServer() const;

    std::mutex m_guard;
    std::unique_ptr<XConnection> m_x; ///< made at the first grab
    QHash<const void *, QList<Press>> m_presses;
};
