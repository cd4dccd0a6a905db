#pragma once

#include "Platform/Facilities/Keys.h"

#include <bitset>
#include <optional>

class Clock;

/// Turns the X server's presses and releases into key events. The server doesn't say which presses are repeats.
class XKeyStrokes : public Keys
{
public:
    explicit XKeyStrokes(Clock &clock) : m_clock(clock) {}

    /// `time` is that of the server's clock, in milliseconds.
    void press(quint8 xKey, quint32 time);
    void release(quint8 xKey, quint32 time);
    /// Whether a listener swallowed the last press of that key.
    bool isSwallowed(quint8 xKey) const { return m_swallowed[xKey]; }

private:
    struct Release
    {
        quint8 xKey;
        quint32 time;
        bool operator==(const Release &) const = default;
    };

    bool report(quint8 xKey, Stroke stroke, quint32 time);
    void reportRelease();

    Clock &m_clock;
    std::bitset<256> m_held;
    std::bitset<256> m_swallowed;
    std::optional<Release> m_release; ///< not yet reported: it may be the first half of a repeat
};
