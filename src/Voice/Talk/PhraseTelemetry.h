#pragma once

#include <QString>

#include <optional>

/// A phrase as it was recognised, and what was made of it.
struct PhraseTelemetryEvent
{
    QString recognized;
    QString normalized;
    std::optional<QString> command = {};
    QString source;
};

/// The latest recognised phrases, for finding out what the recognizer mishears. The file stays on this machine, and
/// only its owner can read it.
namespace PhraseTelemetry {

inline constexpr qsizetype mostEvents = 200;

QString path();
/// Returns at once; failures are ignored.
void log(const PhraseTelemetryEvent &event);
/// Deletes the file. To be called when the user clears the conversation.
void forget();

} // namespace PhraseTelemetry
