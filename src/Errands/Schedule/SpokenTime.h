#pragma once

#include <QDateTime>

#include <chrono>
#include <optional>

/// Times in a sentence that is in lower case.
namespace SpokenTime {

/// Some recognizers write "ten minutes" and "at five thirty". Other numbers of the sentence stay words.
QString withDigits(const QString &text);
/// "2h 15m", "an hour and 15 minutes"
std::optional<std::chrono::seconds> durationSeconds(const QString &text);
bool isOnlyADuration(const QString &text);
/// Until the time of day is next reached: "at 5", "6:30pm".
std::optional<std::chrono::seconds> clockDelaySeconds(const QString &text, const QDateTime &now);

} // namespace SpokenTime
