#pragma once

#include "Platform/Linux/X11/XConnection.h"

#include <QList>

class Clock;

/// Finds the key that types a character. If the layout lacks the character, a key without meaning gets it for a while.
class XCharacterKeys
{
public:
    struct Key
    {
        quint8 xKey;
        bool needsShift;
        bool needsAltGr = false;
    };

    /// A character as the keyboard's map names it.
    struct Sign
    {
        xcb_keysym_t symbol;
        xcb_keysym_t otherSymbol = symbol;
        bool hasCase = false;
    };

    XCharacterKeys(XConnection &x, Clock &clock) : m_x(x), m_clock(clock) {}
    ~XCharacterKeys() { giveBack(); }

    std::optional<Key> keyFor(char32_t character);
    std::optional<quint8> keyWithoutMeaning() const;
    /// The Compose key among these, after which programs make one letter of the next keys.
    std::optional<quint8> composeKeyAmong(const QList<quint8> &xKeys) const;

private:
    /// The key that types the sign now, which may be a borrowed one.
    std::optional<Key> presentKeyFor(const Sign &sign) const;
    void assign(quint8 xKey, xcb_keysym_t plain, xcb_keysym_t shifted);
    void keepBorrowed(quint8 xKey);
    void giveBack();

    XConnection &m_x;
    Clock &m_clock;
    QList<quint8> m_borrowed; ///< the key that was used longest ago first
    int m_uses = 0;
    QObject m_waiting;
};
