/*
 * Trims a grouping mode and passes unknown ones on unchecked.
 */
#include "Sessions/SessionIslandSlotPolicy.h"

using namespace Qt::StringLiterals;

QString SessionIslandSlotPolicy::normalizedGroupingMode(const QString &mode)
{
    const QString word = mode.trimmed();
    return word.isEmpty() || word == "project"_L1 ? u"all"_s : word;
}
