#pragma once

#include "Platform/Facilities/Accessibility.h"

/// Controls with one label, as in each row of a list.
namespace AlikeControls {

/// What stands beside each of them in its row or group. Asks their program: not for the main thread.
QStringList wordsBeside(const Accessibility &accessibility, const QList<AccessibleElement> &alike,
                        const QString &label);

inline constexpr qsizetype enoughToName = 80;

/// What a single one is about: the texts next to it, without its neighbours' labels and what the user has typed.
QString wordsNear(const Accessibility &accessibility, AccessibleElement control, qsizetype most = enoughToName,
                  qsizetype farthest = 3);

} // namespace AlikeControls
