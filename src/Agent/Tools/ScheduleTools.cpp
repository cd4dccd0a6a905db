#include "Agent/Tools/ScheduleTools.h"

#include "Errands/Schedule/SpokenScheduleStore.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using namespace SpokenSchedulePolicy;

static std::chrono::seconds secondsIn(const ToolArguments &args, QStringView key, QStringView otherKey)
{
    return std::chrono::seconds(args.intArg(key).value_or(args.intArg(otherKey).value_or(0)));
}

static QString resultOf(const Intent &intent)
{
    const TurnAnswer answer = SpokenScheduleStore::shared().apply(intent);
    return answer.spoken + u'\n' + answer.display;
}

static QString add(const Add &request)
{
    const auto reason = refusal(request, Platform::current().clock->now().toLocalTime());
    return reason ? "FAILED: "_L1 + *reason : resultOf(request);
}

QString ScheduleTools::setTimer(const ToolArguments &args)
{
    const Add timer{Kind::Timer, secondsIn(args, u"duration_seconds", u"seconds"), args.text(u"label").trimmed()};
    return timer.delay.count() < 1 ? u"FAILED: set_timer needs duration_seconds."_s : add(timer);
}

QString ScheduleTools::setReminder(const ToolArguments &args)
{
    const QString message = args.optionalText(u"message").value_or(args.optionalText(u"label").value_or(u"Reminder"_s));
    const Add reminder{Kind::Reminder, secondsIn(args, u"delay_seconds", u"duration_seconds"), message.trimmed()};
    return reminder.delay.count() < 1 ? u"FAILED: set_reminder needs delay_seconds."_s : add(reminder);
}

QString ScheduleTools::list()
{
    return resultOf(List());
}

QString ScheduleTools::cancel(const ToolArguments &args)
{
    return resultOf(Cancel{args.text(u"query")});
}
