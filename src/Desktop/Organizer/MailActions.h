#pragma once

#include "Desktop/MacActionResult.h"
#include "Platform/Facilities/Mail.h"

namespace MacProductivityService {

/// The draft is never sent.
[[nodiscard]] QCoro::Task<MacActionResult> mailCompose(QString to, QString subject, QString body);
enum class MailText { No, Yes };
/// With the beginning of each mail's text, if wanted.
[[nodiscard]] QCoro::Task<MacActionResult> mailList(Mail::Query query, MailText text = MailText::No);
[[nodiscard]] QCoro::Task<Mail::Inbox> mailScanMessages(int limit);

} // namespace MacProductivityService
