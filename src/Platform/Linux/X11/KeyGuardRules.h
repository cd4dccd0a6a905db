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
        OpenedByHim = 1 << 2, ///< by a shortcut, after which he may write at once
        OurDoing = 1 << 3, ///< it comes to the front since we have opened something
        Writes = 1 << 4, ///< he is to keep the keys from us, at the latest since he has begun to write
        Seen = 1 << 5, ///< the window has had the keys long enough for him to notice it
    };
    static Verdict verdict(Event event, unsigned facts);

    explicit KeyGuardRules(Windows::KeysStay stay) : m_stay(stay) {}

    enum class Press {
        Letter,
        Return,
        Click, ///< into a window
        Shortcut,
        SwitchingShortcut,
        Button, ///< elsewhere, as on a panel
    };
    /// What our own buttons and shortcuts open is what we guard against.
    void hearPress(Press press, bool isInOurs, Time now);
    /// Whether he may have opened the next window. After Return or a click he may as well write on, so that counts only if
    /// the window `canBeHis` for other reasons.
    bool isWaiting(bool canBeHis) const;
    /// Those that follow from what was pressed when. `watchedSince` and `takenAt` are the window's.
    unsigned facts(Time watchedSince, std::optional<Time> takenAt, Time now) const;

private:
    const Windows::KeysStay m_stay;
    std::optional<Press> m_last; ///< none while he uses ours
    std::optional<Time> m_pressedAt, m_turnedAt;
    bool m_hasWritten = false;
};
