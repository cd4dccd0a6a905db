#pragma once

#include <QDateTime>

#include <optional>

namespace MacProductivityService {

/// A time as a brain writes it: "tomorrow 3pm", "in 2 hours", ISO 8601, "Mar 6". What names no zone is in that of `now`.
std::optional<QDateTime> parseFlexibleDate(const QString &text, const QDateTime &now);

} // namespace MacProductivityService
