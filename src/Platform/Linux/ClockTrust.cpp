#include "Platform/Facilities/ClockTrust.h"

#include "Platform/Storage/Files.h"

#include <sys/timex.h>

using namespace Qt::StringLiterals;

ClockTrust ClockTrust::ofThisSystem()
{
    const auto fact = [](const QString &file) { return Files::read(file).value_or(QByteArray()); };
    static const QString boot = QString::fromLatin1(fact(u"/proc/sys/kernel/random/boot_id"_s)).trimmed();
    static const bool isVirtual = fact(u"/proc/cpuinfo"_s).contains(" hypervisor");
    timex state{};
    const bool isKnown = adjtimex(&state) >= 0;
    constexpr long unknownError = 16'000'000; // microseconds
    return {boot, isKnown && state.maxerror < unknownError, isVirtual};
}
