/*
 * Ties the settings for tool approval, harnesses, verification and digests to their storage keys
 * and defaults. Each constant is a small description fixed at compile time, not the value itself,
 * which is looked up when the constant is called. The key is what finds a value stored earlier, so
 * a renamed key would lose it.
 */
#pragma once

#include "Settings/BrillhavenSettings.h"
#include "Settings/SettingsChoices.h"

namespace BrillhavenSettings {

/// Takes the whole part of any number, also one in a text. Less than 1 reads as the default.
struct ThresholdSetting : WholeSetting
{
    // Text that is no number converts to 0 and so gives the default too. With the bounds of
    // digestWordThreshold, "12.7" reads as 80, 0.5 as 650 and 9000 as 5000.
    int operator()() const;
};

inline constexpr ChoiceSetting<ToolApprovalPosture> toolApprovalPosture{u"brillhaven.toolApprovalPosture",
                                                                        ToolApprovalPosture::Auto};
// The numbers are the default, then the least and the most.
inline constexpr WholeSetting toolApprovalGrantMinutes{u"brillhaven.toolApprovalGrantMinutes", 30, 5, 120};

inline constexpr TruthSetting browserHarnessEnabled{u"brillhaven.browserHarnessEnabled", false};
inline constexpr TextSetting browserHarnessTermsVersion{u"brillhaven.browserHarnessTermsVersion"};
/// In seconds since 1970.
inline constexpr NumberSetting browserHarnessTermsAcceptedAt{u"brillhaven.browserHarnessTermsAcceptedAt", 0};
// Both harnesses start switched off, each with a switch of its own.
inline constexpr TruthSetting desktopHarnessEnabled{u"brillhaven.desktopHarnessEnabled", false};
inline constexpr TruthSetting desktopAllowSensitiveApps{u"brillhaven.desktopAllowSensitiveApps", false};
inline constexpr TruthSetting desktopPresenceEnabled{u"brillhaven.desktopPresenceEnabled", true};
inline constexpr TruthSetting connectorBlenderMCP{u"brillhaven.connectorBlenderMCP", false};
inline constexpr TextSetting connectorBlenderMCPCommand{u"brillhaven.connectorBlenderMCPCommand"};
inline constexpr TruthSetting regionScreenshotEnabled{u"brillhaven.regionScreenshotEnabled", true};
inline constexpr TextSetting githubLogin{u"brillhaven.githubLogin"};
inline constexpr TruthSetting silentWorkMode{u"brillhaven.silentWorkMode", false};

inline constexpr TruthSetting verificationEnabled{u"brillhaven.verificationEnabled", true};
inline constexpr TruthSetting verificationAutoTrigger{u"brillhaven.verificationAutoTrigger", true};
inline constexpr ChoiceSetting<VerificationAgent> verificationAgent{u"brillhaven.verificationAgent",
                                                                    VerificationAgent::Auto};
inline constexpr TruthSetting verificationIncludeLight{u"brillhaven.verificationIncludeLight", false};

inline constexpr TruthSetting autoDigestEnabled{u"brillhaven.autoDigestEnabled", true};
inline constexpr ChoiceSetting<DigestReadMode> digestReadMode{u"brillhaven.digestReadMode",
                                                              DigestReadMode::SummaryFirst};
// A stored 0 does not switch the threshold off, since it reads as 650; autoDigestEnabled is the
// switch. Words and characters have separate ranges.
inline constexpr ThresholdSetting digestWordThreshold{u"brillhaven.digestWordThreshold", 650, 80, 5000};
inline constexpr ThresholdSetting digestCharThreshold{u"brillhaven.digestCharThreshold", 4000, 400, 50000};

} // namespace BrillhavenSettings
