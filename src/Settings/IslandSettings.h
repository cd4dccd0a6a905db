#pragma once

#include "Settings/BrillhavenSettings.h"
#include "Settings/QuotaProvider.h"
#include "Settings/SettingsChoices.h"

#include <set>

namespace BrillhavenSettings {

/// A factor below 0.5 or above 2 is nobody's choice, and reads as the default.
struct TextScaleSetting : NumberSetting
{
    double operator()() const;
};

/// Stored as a sorted list of raw values; unknown ones are skipped.
struct ProviderSetSetting
{
    QStringView key;

    std::set<QuotaProvider> operator()() const;
    void set(const std::set<QuotaProvider> &providers) const;
};

inline constexpr TextScaleSetting uiTextScale{u"brillhaven.uiTextScale", 1, 0.85, 1.35};
inline constexpr ChoiceSetting<ResourceMonitorStyle> resourceMonitorStyle{u"brillhaven.resourceMonitorStyle",
                                                                          ResourceMonitorStyle::Pills};
inline constexpr ProviderSetSetting hiddenQuotaProviders{u"brillhaven.hiddenQuotaProviders"};
inline constexpr TruthSetting pinQuotaWindows{u"brillhaven.pinQuotaWindows", false};
inline constexpr TruthSetting autoExpandOnNotifications{u"brillhaven.autoExpandOnNotifications", false};

/// The HTTPS address of the service that ranks the sessions to continue.
inline constexpr ReadOnly<TextSetting> quennetBaseURL{u"brillhaven.quennetBaseURL", {}, Trim::OnRead};

inline constexpr TruthSetting sessionWatchesEnabled{u"brillhaven.sessionWatchesEnabled", true};
inline constexpr TruthSetting sessionWatchAgentWaits{u"brillhaven.sessionWatchAgentWaits", true};
inline constexpr TruthSetting sessionWatchCI{u"brillhaven.sessionWatchCI", true};
inline constexpr TruthSetting sessionWatchWaitNotifications{u"brillhaven.sessionWatchWaitNotifications", true};
inline constexpr TruthSetting sessionWatchStuckRunning{u"brillhaven.sessionWatchStuckRunning", false};

} // namespace BrillhavenSettings
