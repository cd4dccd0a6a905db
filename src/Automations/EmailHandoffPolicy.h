#pragma once

#include "Automations/EmailHandoffRequest.h"

struct EmailAutomationRule;
struct EmailMessageSnapshot;

/// The text in which a mail is handed to a coding agent. Its fences have no secret tag: the "> " before each line is
/// all that keeps a mail from closing them.
namespace EmailHandoffPolicy {

QString quoteUntrustedBody(const QString &text, qsizetype maxChars);
QString fenceUntrusted(const QString &label, const QString &text);
EmailHandoffRequest request(const EmailAutomationRule &rule, const EmailMessageSnapshot &message,
                            const QString &summary, const QDateTime &now);

} // namespace EmailHandoffPolicy
