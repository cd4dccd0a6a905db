/*
 * Decides whether a window that comes to the front keeps the keys. `hearPress()` records what the
 * user pressed and when, `facts()` turns those times into bits, and `verdict()` looks the bits up
 * in a table. `facts()` never sets `HasPlace` or `OurDoing`, so the caller has to add them before
 * it asks for a verdict.
 */
#include "Platform/Linux/X11/KeyGuardRules.h"

#include <algorithm>

using namespace std::chrono_literals;

constexpr auto reactionTime = 400ms; // who presses a key earlier has not seen the new window yet
constexpr auto turningTime = 1s; // from a click or Alt+Tab to the focus
constexpr auto openingTime = 2s; // from a menu or shortcut to the window that it opens
constexpr auto lookingTime = 1200ms; // who was writing may look up from it late

KeyGuardRules::Verdict KeyGuardRules::verdict(Event event, unsigned facts)
{
    using enum Event;
    using enum Verdict;
    // The first row that fits.
    static constexpr struct
    {
        Event event;
        // A row fits if every bit of `all` is set and no bit of `none`.
        unsigned all, none;
        Verdict verdict;
    } rules[] = {
        {TakesKeys, TurnedTo, 0, Pass},
        {TakesKeys, OpenedByHim, OurDoing, Pass},
        {TakesKeys, OurDoing | Writes | HasPlace, 0, GiveBack},
        {TakesKeys, 0, 0, Hold},

        {IsTypedInto, TurnedTo, 0, Pass},
        {IsTypedInto, 0, HasPlace, Pass},
        {IsTypedInto, OurDoing | Writes, 0, GiveBack},
        {IsTypedInto, Seen, 0, Pass},
        {IsTypedInto, 0, 0, GiveBack},
    };
    // The last row of each event asks for nothing, so a row is always found. Without it the end
    // would be dereferenced.
    return std::ranges::find_if(rules,
                                [&](const auto &rule) {
                                    return rule.event == event && (facts & rule.all) == rule.all
                                        && !(facts & rule.none);
                                })
        ->verdict;
}

void KeyGuardRules::hearPress(Press press, bool isInOurs, Time now)
{
    using enum Press;
    const bool isText = press == Letter || press == Return;
    m_hasWritten |= isText || press == Click; // or is about to
    // A click or shortcut in our own windows clears this, while letters and Return count there
    // too.
    m_last = isInOurs && !isText ? std::nullopt : std::optional(press);
    m_pressedAt = now;
    if (!isInOurs && (press == Button || press == Click || press == SwitchingShortcut))
        m_turnedAt = now;
}

static bool isWithin(std::optional<KeyGuardRules::Time> time, KeyGuardRules::Time limit, KeyGuardRules::Time now)
{
    return time && now < *time + limit;
}

bool KeyGuardRules::isWaiting(bool canBeHis) const
{
    using enum Press;
    // A letter never counts, and neither does the time since the press.
    return m_last && m_last != Letter && (canBeHis || (m_last != Return && m_last != Click));
}

unsigned KeyGuardRules::facts(Time watchedSince, std::optional<Time> takenAt, Time now) const
{
    // For a window that took the keys at 1000 ms, this holds after 1400 ms, but only after 2200 ms
    // if the last press was a letter.
    const bool isSeen = takenAt && now > *takenAt + (m_last == Press::Letter ? lookingTime : reactionTime);
    const bool keepsKeys = m_stay == Windows::KeysStay::Always || (m_stay == Windows::KeysStay::UntilWriting && isSeen);
    // A turn from before the watch began doesn't count for this window, however recent it is.
    return (isWithin(m_turnedAt, turningTime, now) && *m_turnedAt > watchedSince ? TurnedTo : 0)
        | (m_last == Press::Shortcut && isWithin(m_pressedAt, openingTime, now) ? OpenedByHim : 0)
        | (keepsKeys || m_hasWritten ? Writes : 0) | (isSeen ? Seen : 0);
}
