#include "Platform/Children/OpeningMark.h"

using std::chrono::milliseconds;

// Programs and window managers read the time, that of the X server, and compare it with that of his last key.
constexpr QLatin1StringView start("brillhaven_TIME");

static milliseconds sinceBoot()
{
    return std::chrono::duration_cast<milliseconds>(std::chrono::steady_clock::now().time_since_epoch());
}

QString OpeningMark::make()
{
    return start + QString::number(sinceBoot().count());
}

QProcessEnvironment OpeningMark::environment()
{
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    const QString mark = make();
    for (const QLatin1StringView name : {startupId, own})
        environment.insert(name, mark);
    return environment;
}

bool OpeningMark::isRecent(const QString &mark)
{
    return mark.startsWith(start) && sinceBoot() < milliseconds(mark.mid(start.size()).toLongLong()) + startingTime;
}
