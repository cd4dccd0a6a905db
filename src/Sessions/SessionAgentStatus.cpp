/*
 * Turns a status into its word and back through one table.
 */
#include "Sessions/SessionAgentStatus.h"

#include <algorithm>
#include <array>

static constexpr std::array<QStringView, 3> words{u"idle", u"processing", u"running"};

QString SessionAgentStatuses::rawValue(SessionAgentStatus status)
{
    return words[size_t(status)].toString();
}

std::optional<SessionAgentStatus> SessionAgentStatuses::fromRawValue(QStringView word)
{
    // The word must match exactly, case included; "running" stands at index 2 and becomes
    // `Running`.
    const auto found = std::ranges::find(words, word);
    return found == words.end() ? std::nullopt : std::optional(SessionAgentStatus(found - words.begin()));
}
