#pragma once

#include <QStringList>

#include <chrono>

/// What texts say besides what comes and goes in them by itself.
namespace LastingWords {

/// "*plan.txt", "(3) Inbox", "Build 45%", "Film 1:07", or the turning wheel of a terminal. Other words mean another thing.
QString of(QString text);

/// Between two looks: longer than a clock stands still.
inline constexpr std::chrono::milliseconds untilNextLook(1100);

/// Whether a text still says what it said `before`, by three looks at it, one after the other. A word that stood there in
/// one of them alone, as of a clock, a count or a title that scrolls, tells nothing.
bool areSame(const QString &before, const QStringList &looks);

} // namespace LastingWords
