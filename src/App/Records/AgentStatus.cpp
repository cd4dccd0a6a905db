/*
 * Turns an AgentStatus into its word and back by position, so the table must keep the enum's
 * order.
 */
#include "App/Records/AgentStatus.h"

#include <algorithm>

constexpr QStringView words[] = {u"idle",     u"listening", u"thinking", u"tooling",
                                 u"speaking", u"done",      u"error",    u"offline"};

QString AgentStatuses::rawValue(AgentStatus status)
{
    return words[int(status)].toString();
}

std::optional<AgentStatus> AgentStatuses::fromRawValue(QStringView word)
{
    // An unknown word gives nullopt; "tooling", at index 3, gives Tooling.
    const auto found = std::ranges::find(words, word);
    return found == std::end(words) ? std::nullopt : std::optional(AgentStatus(found - words));
}

#include "moc_AgentStatus.cpp"
