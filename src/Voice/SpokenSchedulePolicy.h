#pragma once

#include <QDateTime>

#include <chrono>

/// Timers and reminders that the user asks for by voice.
namespace SpokenSchedulePolicy {

enum class Kind { Timer, Reminder };

/// Rounded up, and never negative.
std::chrono::seconds timeLeft(const QDateTime &until, const QDateTime &now);
/// "2 minutes and 5 seconds"
QString formatDurationForSpeech(std::chrono::seconds duration);

} // namespace SpokenSchedulePolicy
