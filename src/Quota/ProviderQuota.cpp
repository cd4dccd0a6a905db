/*
 * Names a window by its length: 18,000 seconds is "5h", 604,800 is "Week".
 */
#include "Quota/ProviderQuota.h"

using namespace Qt::StringLiterals;

QString quotaWindowLabel(qint64 seconds)
{
    if (seconds < 0 || seconds >= 2'000'000)
        return u"Month"_s;
    if (seconds >= 100'000)
        return u"Week"_s;
    return seconds >= 20'000 ? u"Day"_s : u"5h"_s;
}
