#pragma once

#include "Platform/Facilities/Mail.h"

namespace MacProductivityService {

/// Answers with a tool's result. The draft is never sent.
[[nodiscard]] QCoro::Task<QString> mailCompose(QString to, QString subject, QString body);
/// Answers with a tool's result.
[[nodiscard]] QCoro::Task<QString> mailList(Mail::Query query);
[[nodiscard]] QCoro::Task<Mail::Inbox> mailScanMessages(int limit);

} // namespace MacProductivityService
