#pragma once

#include "Platform/Facilities/Keys.h"

#include <bitset>
#include <optional>

class Clock;

/// Makes key events of the X server's presses and releases, which don't say whether they are repeats.
class XKeyStrokes : public Keys
{
public:
    explicit XKeyStrokes(Clock &clock) : m_clock(clock) {}

    /// `time` is the server's, in milliseconds.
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
