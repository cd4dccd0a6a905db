#pragma once

#include "Platform/Facilities/Clock.h"

#include <optional>

enum class AvatarReloadDecision { Reload, GiveUp, Fallback };

/// How the loads of one slot's page have gone.
struct AvatarSlotPhase
{
    enum class Kind { Loading, Ready, GaveUp };

    Kind kind = Kind::Loading;
    int attempt = 0; ///< failed loads; a success does not reset them
    std::optional<Clock::Duration> lastFinish;

    AvatarSlotPhase finished(Clock::Duration at) const;
    /// `intern` is the model that the page was to show.
    std::pair<AvatarSlotPhase, AvatarReloadDecision> failed(Clock::Duration at, const QString &intern) const;
};

/// Reads and rewrites the model in a page's state.
namespace AvatarReloadPolicy {

std::optional<QString> intern(const QString &stateJSON);
std::optional<QString> replacingIntern(const QString &stateJSON, const QString &model);

} // namespace AvatarReloadPolicy
