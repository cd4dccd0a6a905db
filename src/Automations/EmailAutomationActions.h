#pragma once

#include "Automations/EmailAutomationRule.h"
#include "Platform/Facilities/Mail.h"

#include <stop_token>

/// What a rule does with a mail. The brain gets no tools for it, and each action has an answer without a brain too.
namespace EmailAutomationActions {

/// For a hand-off, this only makes the summary.
[[nodiscard]] QCoro::Task<EmailAutomationRun> execute(EmailAutomationRule rule, EmailMessageSnapshot message,
                                                      std::stop_token stop);

/// Empty if the text has none.
QString extractEmailAddress(const QString &from);

} // namespace EmailAutomationActions
