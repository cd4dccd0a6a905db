#pragma once

#include "Platform/Facilities/Windows.h"

#include <chrono>
#include <optional>

/// Who gets the keys while windows come to the front by themselves: he who writes, or the window. A window is watched
/// until it may have them.
class KeyGuardRules
{
public:
    using Time = std::chrono::milliseconds; ///< since any start

    enum class Event { TakesKeys, IsTypedInto };
    enum class Verdict {
        Hold, ///< the window goes on being watched
        Pass, ///< it is the user's from now on
        GiveBack, ///< the keys return to where he writes, with the letter that he has just typed
    };

    enum Fact : unsigned {
        HasPlace = 1 << 0, ///< there still is a window to which the keys can go back
        TurnedTo = 1 << 1, ///< by a click, with the keys or the pointer; or our own work is to type there
        StartedByHim = 1 << 2, ///< by a command, where he writes
        OpenedByHim = 1 << 3, ///< by a click, a menu or a shortcut
        Foreign = 1 << 4, ///< a question, as for a password, or of a program that others have started
        Writes = 1 << 5, ///< he is to keep the keys, at the latest since he has begun to write
        WritesNow = 1 << 6, ///< without a pause until now
        Seen = 1 << 7, ///< the window has had the keys long enough for him to notice it
    };
    static Verdict verdict(Event event, unsigned facts);

    explicit KeyGuardRules(Windows::KeysStay stay) : m_stay(stay) {}

    enum class Press { Letter, Shortcut, SwitchingShortcut, Button };
    /// What our own buttons and shortcuts open is what we guard against.
    void hearPress(Press press, bool isInOurs, Time now);
    void hearLetter(Time now) { m_writtenAt = now; }
    /// Whether a window that is new may come from what he has pressed.
    bool isOpening(Time now) const;
    /// Those that follow from what was pressed when. `watchedSince` and `takenAt` are the window's.
    unsigned facts(Time watchedSince, std::optional<Time> takenAt, Time now) const;

private:
    const Windows::KeysStay m_stay;
    std::optional<Time> m_turnedAt, m_openedAt, m_writtenAt;
};
