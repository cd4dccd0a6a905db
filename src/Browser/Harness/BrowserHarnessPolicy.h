#pragma once

#include <QString>

/// The terms of browser control, and what the wording of a task tells, which a brain wrote.
namespace BrowserHarnessPolicy {

inline constexpr QStringView termsVersion = u"1";
QString termsBody();
/// What a task gets before the terms are accepted, and how to go on.
inline constexpr QStringView lockedDetail =
    u"Browser control is off. Settings → Advanced → Guardrails → Browser control → accept terms.";
inline constexpr QStringView lockedRecovery =
    u"Enable Browser control (Beta) under Guardrails and accept terms, then retry.";

/// What is only forbidden ("don't delete anything") does not count.
bool isDestructiveBrowserTask(const QString &text);
bool looksLikeMultiStepTask(const QString &text);

} // namespace BrowserHarnessPolicy
