/*
 * Pairs the identifier of this boot, read once and then kept, with whether the kernel puts its
 * clock's error below 16 seconds.
 */
#include "Platform/Facilities/ClockTrust.h"

#include "Platform/Storage/Files.h"

#include <sys/timex.h>

using namespace Qt::StringLiterals;

ClockTrust ClockTrust::ofThisSystem()
{
    static const QString boot =
        QString::fromLatin1(Files::read(u"/proc/sys/kernel/random/boot_id"_s).value_or(QByteArray())).trimmed();
    timex state{};
    const bool isKnown = adjtimex(&state) >= 0;
    constexpr long unknownError = 16'000'000; // microseconds
    return {boot, isKnown && state.maxerror < unknownError};
}
