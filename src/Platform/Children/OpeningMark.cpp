#include "Platform/Children/OpeningMark.h"

#include <QHash>

#include <algorithm>
#include <atomic>
#include <mutex>

using OpeningMark::Time;

// Programs and window managers read the time, that of the X server, and compare it with that of his last key.
constexpr QLatin1StringView start("brillhaven_TIME");

Time OpeningMark::now()
{
    return std::chrono::duration_cast<Time>(std::chrono::steady_clock::now().time_since_epoch());
}

static std::atomic<Time> askedAt = Time::max();

void OpeningMark::setAskedAt(Time time)
{
    askedAt = time;
}

QString OpeningMark::make()
{
    return start + QString::number(std::min(askedAt.load(), now()).count());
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

std::optional<Time> OpeningMark::madeAt(const QString &mark)
{
    return mark.startsWith(start) ? std::optional(Time(mark.mid(start.size()).toLongLong())) : std::nullopt;
}

bool OpeningMark::isRecent(const QString &mark)
{
    const auto made = madeAt(mark);
    return made && now() < *made + startingTime;
}
