/*
 * Reads from sysfs whether the connected screens are dark: a single one that is on makes the
 * answer false, and so does having none connected.
 */
#include "Platform/Facilities/ScreenPower.h"

#include "Platform/Storage/Files.h"

#include <QDir>

using namespace Qt::StringLiterals;

bool ScreenPower::isOff()
{
    const QDir outputs(u"/sys/class/drm"_s);
    int dark = 0;
    for (const QString &output : outputs.entryList({u"card*-*"_s})) {
        const auto fact = [&](QLatin1StringView name) {
            return Files::read(outputs.filePath(output) + name).value_or(QByteArray()).trimmed();
        };
        if (fact("/status"_L1) != "connected")
            continue;
        if (fact("/dpms"_L1) == "On")
            return false;
        // An unreadable power state counts as dark too.
        ++dark;
    }
    return dark > 0;
}
