#pragma once

#include "Settings/Setting.h"

namespace BrillhavenSettings {

/// What was typed and not sent. It is there again after a restart.
inline constexpr TextSetting chatDraft{u"brillhaven.chatDraft"};
inline constexpr TextSetting hudDraft{u"brillhaven.hudDraft"};

} // namespace BrillhavenSettings
