#pragma once

#include <QString>

/// The terms of browser control, and what the wording of a task tells.
namespace BrowserHarnessPolicy {

inline constexpr QStringView termsVersion = u"1";
QString termsBody();

bool isBrowserActionIntent(const QString &text);
/// What is only forbidden ("don't delete anything") does not count.
bool isDestructiveBrowserTask(const QString &text);
bool looksLikeMultiStepTask(const QString &text);

} // namespace BrowserHarnessPolicy
