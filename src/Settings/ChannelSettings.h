/*
 * Names the settings of the message channels and of email automations. The constants hold only a
 * key, a default and a way of trimming, while the values stay in the shared store. All three
 * switches are off by default.
 */
#pragma once

#include "Settings/BrillhavenSettings.h"

#include <QDateTime>

namespace BrillhavenSettings {

/// Stored as seconds since 1970. None reads as the beginning of that year: long over, never "no limit".
struct DeadlineSetting
{
    // Only a view, so the text must outlive the setting, as the literals below do.
    QStringView key;

    QDateTime operator()() const;
    // None removes the key, so the time then reads as long past.
    void set(const std::optional<QDateTime> &time) const;
};

inline constexpr TruthSetting telegramEnabled{u"brillhaven.telegramEnabled", false};
inline constexpr SecretSetting telegramBotToken{u"brillhaven.telegramBotToken", Trim::OnWrite};
inline constexpr TextSetting telegramAllowlistRaw{u"brillhaven.telegramAllowlistRaw", {}, Trim::OnWrite};
inline constexpr TextSetting telegramPairingCode{u"brillhaven.telegramPairingCode", {}, Trim::OnWrite};
inline constexpr DeadlineSetting telegramPairingExpiresAt{u"brillhaven.telegramPairingExpiresAt"};

inline constexpr TruthSetting imessageEnabled{u"brillhaven.imessageEnabled", false};
inline constexpr TextSetting imessageAllowlistRaw{u"brillhaven.imessageAllowlistRaw", {}, Trim::OnWrite};

inline constexpr TruthSetting emailAutomationsEnabled{u"brillhaven.emailAutomationsEnabled", false};

} // namespace BrillhavenSettings
