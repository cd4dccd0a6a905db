#pragma once

#include "Settings/Setting.h"

/// Where the usage meters ask. No page shows these: they are for the day on which a provider moves.
namespace BrillhavenSettings {

inline constexpr TextSetting codexUsageOrigin{u"brillhaven.codexUsageOrigin", u"https://chatgpt.com"};
inline constexpr TextSetting cursorWebOrigin{u"brillhaven.cursorWebOrigin", u"https://cursor.com"};
inline constexpr TextSetting grokProxyOrigin{u"brillhaven.grokProxyOrigin", u"https://cli-chat-proxy.grok.com"};
inline constexpr TextSetting grokWebOrigin{u"brillhaven.grokWebOrigin", u"https://grok.com"};
inline constexpr TextSetting grokBillingMethod{u"brillhaven.grokBillingMethod", u"_x.ai/billing"};
inline constexpr TextSetting grokInstallScript{u"brillhaven.grokInstallScript", u"https://x.ai/cli/install.sh"};

} // namespace BrillhavenSettings
