#pragma once

#include <QString>

#include <optional>

struct RunningApplication;

/// Which programs are left alone, and which tasks need the user's word.
namespace DesktopSafetyPolicy {

/// Where the desktop keeps its passwords.
inline constexpr QStringView keyringPrograms[] = {u"keychain", u"seahorse", u"kwallet"};

bool looksSensitive(const QString &name, const QString &bundleId);
/// The refusal, if there is an application and it looks sensitive.
std::optional<QString> blockIfSensitive(const std::optional<RunningApplication> &application, bool allowSensitive);
bool isDestructiveDesktopTask(const QString &task);

} // namespace DesktopSafetyPolicy
