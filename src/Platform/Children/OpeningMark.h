#pragma once

#include <QProcessEnvironment>

#include <chrono>
#include <optional>

/// Goes with each program that we start for the user, and on to its windows. It tells them from those that he opens.
namespace OpeningMark {

/// By this name programs know it. One that runs already is handed it and puts it on its window; some desktops replace it.
inline constexpr QLatin1StringView startupId("DESKTOP_STARTUP_ID");
/// By this name it stays with the program that was started.
inline constexpr QLatin1StringView own("BRILLHAVEN_OPENING");

/// Of a large program on a busy machine.
inline constexpr std::chrono::milliseconds startingTime = std::chrono::minutes(1);

using Time = std::chrono::milliseconds; ///< as the X server counts it
Time now();

QString make();
/// When the user asked for what is opened next: window managers leave the keys where he has written since.
void setAskedAt(Time time);
QProcessEnvironment environment();
/// For what a program that runs already is asked to open. It may lose the mark, or start another for it.
QString makeFor(int program);
QString madeFor(int program);

/// None if the mark is not ours.
std::optional<Time> madeAt(const QString &mark);
/// What once was started by us may have opened windows for the user since.
bool isRecent(const QString &mark);

} // namespace OpeningMark
