#pragma once

#include "Platform/Facilities/KeyEvent.h"
#include "Platform/Linux/X11/XConnection.h"

#include <QHash>

#include <mutex>

/// Presses that reach no window. Whoever grabs a key hears of it only what the grab names, so this is a line of its own,
/// and the others go on hearing raw events.
class XKeyGrabs
{
public:
    struct Press
    {
        quint8 xKey;
        uint16_t modifiers; ///< just these
        bool operator==(const Press &) const = default;
    };

    /// Caps Lock and Num Lock count as modifiers, but nobody means them.
    static constexpr int locks = XCB_MOD_MASK_LOCK | XCB_MOD_MASK_2;

    /// In place of the owner's former ones.
    void set(const void *owner, const QList<Press> &presses);
    static uint16_t maskOf(ModifierFlags flags);

    /// While it lives, grabbed keys reach windows if `xKeys` has one of them: a press of our own is meant for them.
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
    std::unique_ptr<XConnection> m_x; ///< most users never need it
    QHash<const void *, QList<Press>> m_presses;
};
