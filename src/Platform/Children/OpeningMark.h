#pragma once

#include <QProcessEnvironment>

#include <chrono>

/// Goes with each program that we start for the user, and on to its windows, so that the window manager knows when he asked
/// for them: it leaves the keys where he has written since.
namespace OpeningMark {

using Time = std::chrono::milliseconds; ///< as the X server counts it
inline constexpr Time longAgo{1};
Time now();

/// For what is opened next.
void setAskedAt(Time time);

QString make();
/// For a program that is about to start, which the window manager hears of too: some heed no mark that comes unannounced.
QProcessEnvironment environmentFor(const QString &program);

} // namespace OpeningMark
