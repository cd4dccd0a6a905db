#include "Agent/Tools/ToolTable.h"
#include "Errands/Schedule/SpokenScheduleStore.h"
#include "Language/SpokenTime.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using namespace SpokenSchedulePolicy;
using namespace ToolTable;

static std::chrono::seconds secondsIn(const ToolArguments &args, QStringView key, QStringView otherKey)
{
    return std::chrono::seconds(args.intArg(key).value_or(args.intArg(otherKey).value_or(0)));
}

static Action add(const QString &tool, Add request)
{
    request.delay = atLeastShortest(request.delay);
    const auto item = SpokenScheduleStore::shared().add(request);
    if (!item)
        return failed(tool, item.error());
    const QDateTime now = Platform::current().clock->now().toLocalTime();
    QString detail = confirmSpeak(request, now);
    // The brain has counted the seconds until "6 o'clock", perhaps wrongly; and it must not promise one for every day.
    if (request.kind == Kind::Reminder)
        detail += u" (%1, once)"_s.arg(formatMoment(item->fireAt.toLocalTime(), now));
    return ended({.action = tool, .detail = detail, .evidence = {{u"id"_s, item->id}}});
}

static Action setTimer(const Use &use)
{
    const auto delay = secondsIn(use.args, u"duration_seconds", u"seconds");
    return delay.count() < 1 ? failed(u"set_timer"_s, u"set_timer needs duration_seconds."_s)
                             : add(u"set_timer"_s, {Kind::Timer, delay, use.args.text(u"label").trimmed()});
}

static Action setReminder(const Use &use)
{
    const QDateTime now = Platform::current().clock->now().toLocalTime();
    const QString at = use.args.text(u"at").trimmed();
    const QList<QDateTime> moments = SpokenTime::meaningOf(at, now, now).moments; // two for "6:30"
    if (!at.isEmpty() && (moments.size() != 1 || moments.first() <= now))
        return failed(u"set_reminder"_s,
                      u"Not set: \"%1\" is not one clear time to come. Write it as %2."_s.arg(
                          at, now.addDays(1).toString(u"yyyy-MM-dd 15:00"_s)));
    const auto delay = !moments.isEmpty() ? timeLeft(moments.first(), now)
                                          : secondsIn(use.args, u"delay_seconds", u"duration_seconds");
    const QString message =
        use.args.optionalText(u"message").value_or(use.args.optionalText(u"label").value_or(u"Reminder"_s));
    return delay.count() < 1 ? failed(u"set_reminder"_s, u"set_reminder needs delay_seconds."_s)
                             : add(u"set_reminder"_s, {Kind::Reminder, delay, message.trimmed(), !moments.isEmpty()});
}

static QStringList linesOf(const QList<SpokenScheduleItem> &items)
{
    const QDateTime now = Platform::current().clock->now();
    QStringList lines;
    for (const SpokenScheduleItem &item : items)
        lines << u"• %1 %2 [id=%3]"_s.arg(item.kindWord(), item.islandLine(now), item.id);
    return lines;
}

static Action list(const Use &)
{
    QStringList lines = linesOf(SpokenScheduleStore::shared().coming());
    const QString loss = SpokenScheduleStore::shared().loss();
    const QString count =
        lines.isEmpty() && loss.isEmpty() ? u"Nothing scheduled."_s : u"%1 coming up."_s.arg(lines.size());
    if (!loss.isEmpty())
        lines << loss;
    return ended({.action = u"list_reminders"_s, .detail = (QStringList{count} + lines).join(u'\n')});
}

static Action cancel(const Use &use)
{
    const QString query = use.args.text(u"query").trimmed();
    const QStringList meant = linesOf(SpokenScheduleStore::shared().coming(query));
    if (meant.size() > 1)
        return failed(u"cancel_reminder"_s,
                      u"None is cancelled yet, as %1 match. Cancel each that is meant by its id:\n%2"_s.arg(
                          QString::number(meant.size()), meant.join(u'\n')));
    QStringList names;
    for (const SpokenScheduleItem &item : SpokenScheduleStore::shared().cancel(query))
        names << (item.label.isEmpty() ? item.kindWord() : item.label);
    return names.isEmpty()
        ? failed(u"cancel_reminder"_s, u"No matching timer or reminder. list_reminders tells their names."_s)
        : ended({.action = u"cancel_reminder"_s,
                 .detail = u"Cancelled %1 item(s): %2"_s.arg(QString::number(names.size()), names.join(", "_L1))});
}

Rows ToolTable::scheduleRows()
{
    static constexpr Row rows[] = {
        {u"set_timer", setTimer},
        {u"set_reminder", setReminder},
        {u"list_reminders", list},
        {u"cancel_reminder", cancel},
    };
    return rows;
}
