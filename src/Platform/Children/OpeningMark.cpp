#include "Platform/Children/OpeningMark.h"

#include <QHash>

#include <mutex>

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

static std::mutex guard;
static QHash<int, QString> marks;

QString OpeningMark::makeFor(int program)
{
    const std::scoped_lock lock(guard);
    QString mark = make();
    if (program > 0)
        marks[program] = mark;
    return mark;
}

QString OpeningMark::madeFor(int program)
{
    const std::scoped_lock lock(guard);
    return marks.value(program);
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
