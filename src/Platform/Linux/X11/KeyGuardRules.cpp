#include "Platform/Linux/X11/KeyGuardRules.h"

#include <algorithm>

using namespace std::chrono_literals;

constexpr auto reactionTime = 400ms; // who presses a key earlier has not seen the new window yet
constexpr auto turningTime = 1s; // from a click or Alt+Tab to the focus
constexpr auto openingTime = 2s; // from a menu or shortcut to the window that it opens
constexpr auto typingPause = 1200ms;

KeyGuardRules::Verdict KeyGuardRules::verdict(Event event, unsigned facts)
{
    using enum Event;
    using enum Verdict;
    // The first row that fits.
    static constexpr struct
    {
        Event event;
        unsigned all, none;
        Verdict verdict;
    } rules[] = {
        {TakesKeys, TurnedTo, 0, Pass},
        {TakesKeys, OpenedByHim, 0, Pass},
        {TakesKeys, StartedByHim, 0, Pass},
        {TakesKeys, 0, HasPlace, Hold},
        {TakesKeys, Foreign | WritesNow, 0, GiveBack},
        {TakesKeys, Writes, Foreign, GiveBack},
        {TakesKeys, 0, 0, Hold},

        {IsTypedInto, TurnedTo, 0, Pass},
        {IsTypedInto, 0, HasPlace, Pass},
        {IsTypedInto, Foreign | WritesNow, 0, GiveBack},
        {IsTypedInto, Writes, Foreign, GiveBack},
        {IsTypedInto, Seen, 0, Pass},
        {IsTypedInto, 0, 0, GiveBack},
    };
    return std::ranges::find_if(rules,
                                [&](const auto &rule) {
                                    return rule.event == event && (facts & rule.all) == rule.all
                                        && !(facts & rule.none);
                                })
        ->verdict;
}

void KeyGuardRules::hearPress(Press press, bool isInOurs, Time now)
{
    if (press == Press::Letter) {
        m_writtenAt = now;
        m_openedAt.reset();
        return;
    }
    m_openedAt = isInOurs ? std::nullopt : std::optional(now);
    if (!isInOurs && press != Press::Shortcut)
        m_turnedAt = now;
}

static bool isWithin(std::optional<KeyGuardRules::Time> time, KeyGuardRules::Time limit, KeyGuardRules::Time now)
{
    return time && now < *time + limit;
}

bool KeyGuardRules::isOpening(Time now) const
{
    return isWithin(m_openedAt, openingTime, now);
}

unsigned KeyGuardRules::facts(Time watchedSince, std::optional<Time> takenAt, Time now) const
{
    return (isWithin(m_turnedAt, turningTime, now) && *m_turnedAt > watchedSince ? TurnedTo : 0)
        | (m_stay == Windows::KeysStay::Always || m_writtenAt ? Writes : 0)
        | (isWithin(m_writtenAt, typingPause, now) ? WritesNow : 0)
        | (m_stay != Windows::KeysStay::UntilWriting && takenAt && now > *takenAt + reactionTime ? Seen : 0);
}
