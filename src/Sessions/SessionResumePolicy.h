#pragma once

#include <QString>

#include <optional>

class Processes;

/// Going back to a session.
namespace SessionResumePolicy {

/// Whether the process is there and still the agent's: its id may have gone to a shell since.
bool isProcessLive(std::optional<int> pid, const QString &source, const Processes &processes);

} // namespace SessionResumePolicy
