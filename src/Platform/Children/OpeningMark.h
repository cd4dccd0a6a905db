#pragma once

#include <QProcessEnvironment>

#include <chrono>

/// The startup id of a program that is started for the user. It goes on to the program's windows and tells the window
/// manager when the user asked for them: if the user has typed elsewhere since, a new window doesn't get the keys.
namespace OpeningMark {

using Time = std::chrono::milliseconds; ///< as the X server counts it
inline constexpr Time longAgo{1};
inline constexpr QStringView variable = u"DESKTOP_STARTUP_ID"; ///< of the program's environment
Time now();

/// When the user asked for the programs that are started from now on.
void setAskedAt(Time time);
Time askedAt();

QString make();
/// Whether this is the mark of the program that was started last.
bool isLatest(const QString &mark);
/// The environment for a program that is about to start. The window manager is told of its mark too, since some heed
/// only marks that were announced.
QProcessEnvironment environmentFor(const QString &program);

} // namespace OpeningMark
