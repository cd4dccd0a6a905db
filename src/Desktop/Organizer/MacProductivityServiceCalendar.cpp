#include "Desktop/Organizer/MacProductivityServiceCalendar.h"

#include "Desktop/Organizer/OrganizerAction.h"
#include "Language/SpokenTime.h"
#include "Platform/DateText.h"
#include "Platform/Facilities/Calendar.h"
#include "Platform/Platform.h"
#include "Platform/StableSort.h"
#include "Platform/Text.h"

#include <QDeadlineTimer>

#include <future>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace MacProductivityService;
using namespace OrganizerAction;
using Status = MacActionResult::Status;

static Calendar &store()
{
    return *Platform::current().calendar;
}

static QDateTime localNow()
{
    return Platform::current().clock->now().toLocalTime();
}

static QString calendarSourceKind(const CalendarInfo &calendar)
{
    for (const QString &service : {u"Google"_s, u"iCloud"_s, u"Exchange"_s, u"Outlook"_s}) {
        if (calendar.account.contains(service, Qt::CaseInsensitive))
            return service;
    }
    return calendar.accountKind.isEmpty() ? calendar.account : calendar.accountKind;
}

static QString withKind(const QString &text, const CalendarInfo &calendar)
{
    const QString kind = calendarSourceKind(calendar);
    return kind.isEmpty() ? text : text + u" · "_s + kind;
}

static bool isNamed(const CalendarInfo &calendar, const QString &name)
{
    return calendar.title.contains(name, Qt::CaseInsensitive) || calendar.account.contains(name, Qt::CaseInsensitive);
}

/// All, if the user has named none.
static QList<CalendarInfo> calendarsNamed(QList<CalendarInfo> all, const QString &name)
{
    const bool isGoogle = name.contains("google"_L1, Qt::CaseInsensitive);
    all.removeIf([&](const CalendarInfo &each) {
        return !isNamed(each, name.trimmed()) && !(isGoogle && calendarSourceKind(each) == "Google"_L1);
    });
    return all;
}

static Outcome noneNamed(const QString &action, const QString &name, const QList<CalendarInfo> &calendars)
{
    QStringList titles;
    for (const CalendarInfo &each : calendars.mid(0, 30))
        titles << each.title;
    return {MacActionResult::failed(action,
                                    u"There is no calendar “%1”. There is: %2."_s.arg(name, titles.join(", "_L1)),
                                    u"Name one of them, or none for the user's default one."_s),
            Logged::No};
}

static QString timeText(const CalendarEvent &event)
{
    const QDateTime start = event.start.toLocalTime();
    return QLocale().toString(start.date(), u"ddd, ") // models work out weekdays, and get them wrong
        + (event.isAllDay ? DateText::day(start.date()) : DateText::moment(start));
}

/// The end tells a model whether the user is free.
static QString endText(const CalendarEvent &event)
{
    const QDateTime end = event.end.toLocalTime();
    if (event.isAllDay) {
        const QDate lastDay = end.addSecs(-1).date();
        return lastDay > event.start.toLocalTime().date() ? " to "_L1 + DateText::day(lastDay) : QString();
    }
    if (end <= event.start)
        return {};
    return " to "_L1
        + (end.date() == event.start.toLocalTime().date() ? DateText::clock(end.time()) : DateText::moment(end));
}

static QString yesOrNo(bool truth)
{
    return truth ? u"yes"_s : u"no"_s;
}

static Outcome unreadable(const QString &action, const QString &sentence)
{
    return {MacActionResult::failed(action, "Could not read the calendar. "_L1 + sentence)};
}

static Outcome listCalendars()
{
    const QString action = u"calendar_list"_s;
    const auto found = store().calendars();
    if (!found)
        return unreadable(action, found.error().sentence);
    if (found->isEmpty()) {
        return {{Status::Partial, action, u"No calendars available. Add one in your calendar program."_s}, Logged::No};
    }
    QList<CalendarInfo> calendars = *found;
    stableSort(calendars, [](const CalendarInfo &calendar) { return calendar.title.toLower(); });
    const QString count = QString::number(calendars.size());
    QString detail = count + " calendar(s):"_L1;
    for (const CalendarInfo &each : calendars.mid(0, 30))
        detail += withKind(u"\n• %1 · %2"_s.arg(each.title, each.account.isEmpty() ? u"local"_s : each.account), each);
    return {{.action = action, .detail = detail, .evidence = {{u"count"_s, count}}}};
}

static QString eventLine(const CalendarEvent &event, const CalendarInfo &calendar)
{
    const QString title = event.title.isEmpty() ? u"(no title)"_s : event.title.simplified();
    const QString line =
        u"\n• %1%2 — %3 (%4)"_s.arg(event.isAllDay ? u"all-day "_s : QString(), timeText(event) + endText(event), title,
                                    withKind(calendar.title, calendar));
    const QString location = event.location.simplified();
    return location.isEmpty() ? line : line + " @ "_L1 + location;
}

using Entry = std::pair<CalendarEvent, CalendarInfo>;

/// The first one first. Each calendar that can't be read gives a problem.
static QList<Entry> eventsOf(const QList<CalendarInfo> &calendars, const QDateTime &from, const QDateTime &to,
                             QStringList &problems)
{
    QList<Entry> events;
    std::vector<std::future<Calendar::Events>> answers; // asked for together: several accounts may hang
    for (const CalendarInfo &calendar : calendars)
        answers.push_back(std::async(std::launch::async, [&] { return store().events(calendar.id, from, to); }));
    for (qsizetype index = 0; index < calendars.size(); ++index) {
        const auto found = answers[size_t(index)].get();
        if (!found)
            problems << calendars[index].title + ": "_L1 + found.error().sentence;
        for (const CalendarEvent &event : found ? *found : QList<CalendarEvent>())
            events.emplace_back(event, calendars[index]);
    }
    stableSort(events, [](const Entry &entry) { return entry.first.start.toSecsSinceEpoch(); });
    return events;
}

static Outcome listEvents(int days, const std::optional<QString> &filter, int limit, Reveal reveal)
{
    const QString action = u"calendar_events"_s;
    const auto all = store().calendars();
    if (!all)
        return unreadable(action, all.error().sentence);
    const QList<CalendarInfo> calendars = calendarsNamed(*all, filter.value_or(QString()));
    if (calendars.isEmpty() && !all->isEmpty())
        return noneNamed(action, *filter, *all);

    const QDateTime now = localNow();
    // The whole of the last day: "tomorrow" is asked for as one day, and ends after this time of day.
    const QDateTime end = now.date().addDays(days + 1).startOfDay(now.timeZone());
    QStringList problems;
    QList<Entry> events = eventsOf(calendars, now, end, problems);
    if (!problems.isEmpty() && problems.size() == calendars.size())
        return unreadable(action, problems.join(u' '));
    // Without it, a model takes the days after the last listed event for free.
    const QString rest = events.size() > limit
        ? u"\nNot listed: %1 more, the first of them on %2."_s.arg(events.size() - limit)
              .arg(timeText(events[limit].first))
        : QString();
    events = events.mid(0, limit);

    const CalendarEvent today{.calendarId = calendars.isEmpty() ? QString() : calendars.first().id, .start = now};
    const QString program =
        reveal == Reveal::Yes ? store().show(events.isEmpty() ? today : events.first().first) : QString();
    QString detail;
    if (events.isEmpty()) {
        detail = u"No events in the next %1 day(s)"_s.arg(days) + (filter ? " on "_L1 + *filter : QString())
            + (program.isEmpty() ? u"."_s : u". %1 opened."_s.arg(program));
    } else {
        detail = u"Next %1 event(s) (%2d):"_s.arg(events.size()).arg(days);
        for (const auto &[event, calendar] : std::as_const(events))
            detail += eventLine(event, calendar);
        detail += rest;
        if (!program.isEmpty())
            detail += u"\n(%1 opened to show them.)"_s.arg(program);
    }
    for (const QString &problem : std::as_const(problems))
        detail += "\nCould not read "_L1 + problem;
    const MacActionResult::Evidence evidence{{u"days"_s, QString::number(days)},
                                             {u"count"_s, QString::number(events.size())},
                                             {u"revealed_calendar"_s, yesOrNo(!program.isEmpty())}};
    return {{problems.isEmpty() ? Status::Ok : Status::Partial, action, detail, evidence},
            events.isEmpty() ? Logged::No : Logged::Yes};
}

static std::optional<CalendarInfo> pickCalendar(QList<CalendarInfo> calendars, const QString &name,
                                                const QDeadlineTimer &end)
{
    stableSort(calendars, [&name](const CalendarInfo &each) { // "Work" comes before "Homework"
        return each.title.compare(name.trimmed(), Qt::CaseInsensitive) == 0 ? 0 : each.isDefault ? 1 : 2;
    });
    const auto writable = std::ranges::find_if(
        calendars, [&end](const CalendarInfo &each) { return !end.hasExpired() && store().isWritable(each.id); });
    return writable == calendars.end() ? std::nullopt : std::optional(*writable);
}

static Calendar::EventId saveAndReadBack(const CalendarEvent &event)
{
    const auto id = store().save(event);
    if (!id)
        return id;
    const auto stored = store().events(event.calendarId, event.start.addSecs(-1), event.end.addSecs(1));
    if (!stored || std::ranges::find(*stored, *id, &CalendarEvent::id) == stored->end())
        return CalendarError{u"The calendar took it, but does not list it."_s};
    return id;
}

static std::optional<QDateTime> endOf(const EventRequest &request, const QDateTime &start, const QDateTime &now)
{
    // The end of an all-day event is the day after its last one.
    if (const QDate dayAfter = QDate::fromString(request.end.trimmed(), Qt::ISODate);
        request.allDay && dayAfter.isValid())
        return dayAfter.startOfDay();
    return SpokenTime::parseFlexibleDate(request.end, now, start);
}

static Outcome createEvent(const EventRequest &request)
{
    const QString action = u"calendar_create"_s;
    CalendarEvent event{.title = request.title.trimmed(),
                        .location = request.location.trimmed(),
                        .notes = request.notes.trimmed(),
                        .isAllDay = request.allDay,
                        .rule = request.rule.section(u':', -1).trimmed()}; // "RRULE:FREQ=WEEKLY"
    if (event.title.isEmpty())
        return {MacActionResult::failed(action, u"calendar_create needs title."_s), Logged::No};
    const QDateTime now = localNow();
    const auto start =
        request.start.trimmed().isEmpty() ? now.addSecs(3600) : SpokenTime::parseFlexibleDate(request.start, now, now);
    if (!start) {
        return {MacActionResult::failed(action, u"Could not parse start time."_s,
                                        u"Nothing was created. Write it as %1, or as \"tomorrow 3pm\"."_s.arg(
                                            now.addDays(1).toString(u"yyyy-MM-dd 15:00"_s))),
                Logged::No};
    }
    event.start = event.isAllDay ? start->toLocalTime().date().startOfDay() : *start;
    const auto namedEnd = endOf(request, event.start, now);
    event.end = namedEnd.value_or(event.isAllDay ? event.start.addDays(1) : event.start.addSecs(3600));
    const QString aboutEnd = namedEnd || request.end.trimmed().isEmpty()
        ? QString()
        : u" Its end was not understood, so it lasts one %1."_s.arg(event.isAllDay ? u"day"_s : u"hour"_s);

    const auto calendars = store().calendars();
    if (!calendars)
        return unreadable(action, calendars.error().sentence);
    const QList<CalendarInfo> named = calendarsNamed(*calendars, request.calendarName);
    if (named.isEmpty() && !calendars->isEmpty())
        return noneNamed(action, request.calendarName, *calendars);
    const QDeadlineTimer end(6s);
    const auto calendar = pickCalendar(named, request.calendarName, end);
    if (!calendar && end.hasExpired())
        return unreadable(action, u"The calendar server did not answer in time."_s);
    if (!calendar) {
        return {
            MacActionResult::failed(action, u"No writable calendar found."_s,
                                    u"Open your calendar program and ensure at least one account can create events."_s),
            Logged::No};
    }
    event.calendarId = calendar->id;
    const auto id = saveAndReadBack(event);
    if (!id) {
        return {MacActionResult::failed(action, "Could not save event: "_L1 + id.error().sentence)};
    }
    event.id = *id;

    const QString program = store().show(event);
    const QString lastDay = event.isAllDay ? endText(event) : QString(); // a brain may have counted it wrongly
    const QString kind = calendarSourceKind(*calendar);
    const QString place = kind.isEmpty() ? calendar->title : u"%1 (%2)"_s.arg(calendar->title, kind);
    return {{.action = action,
             .detail = u"Created \"%1\" on %2 at %3."_s.arg(event.title, place, timeText(event) + lastDay)
                 + (event.rule.isEmpty() ? QString() : u" It repeats: %1."_s.arg(event.rule)) + aboutEnd
                 + (program.isEmpty() ? u" No calendar program here shows it: ask me for it."_s
                                      : u" %1 opened to show it."_s.arg(program)),
             .evidence = {{u"title"_s, event.title},
                          {u"calendar"_s, calendar->title},
                          {u"source"_s, kind.isEmpty() ? u"?"_s : kind},
                          {u"start"_s, event.start.toUTC().toString(Qt::ISODate)},
                          {u"revealed_calendar"_s, yesOrNo(!program.isEmpty())}}}};
}

namespace {

struct Change
{
    CalendarEvent before;
    std::optional<CalendarEvent> after; ///< none if it is deleted
    QString calendar;
    Calendar::Repeats repeats = Calendar::Repeats::Stay;
};

} // namespace

static Outcome unchanged(const QString &reason, const std::optional<QString> &recovery = {})
{
    return {MacActionResult::failed(u"calendar_change"_s, reason, recovery), Logged::No};
}

static QString named(const CalendarEvent &event)
{
    return u"“%1”"_s.arg(Text::clippedLine(event.title, 60));
}

static QString listed(const QList<Entry> &events)
{
    QString lines;
    for (const auto &[event, calendar] : events.mid(0, 12))
        lines += eventLine(event, calendar);
    return lines;
}

/// Leaves those that are called so: "Dentist" for "dentist appointment", not "Lunch with Ann" if one is just "Lunch".
static QList<Entry> eventsCalled(const QString &title, QList<Entry> events)
{
    const auto isExact = [&title](const Entry &entry) {
        return entry.first.title.trimmed().compare(title, Qt::CaseInsensitive) == 0;
    };
    const auto isMeant = [&title](const Entry &entry) {
        const QString own = entry.first.title.trimmed();
        return own.contains(title, Qt::CaseInsensitive)
            || (!own.isEmpty() && Text::containsWord(title.toLower(), own.toLower()));
    };
    const bool hasExact = std::ranges::any_of(std::as_const(events), isExact);
    events.removeIf([&](const Entry &entry) { return hasExact ? !isExact(entry) : !isMeant(entry); });
    return events;
}

/// A repeating event counts once.
static QList<Entry> withoutRepeats(const QList<Entry> &events)
{
    QSet<std::pair<QString, QString>> seen;
    QList<Entry> first;
    for (const Entry &entry : events) {
        const std::pair id(entry.first.calendarId, entry.first.id);
        if (!seen.contains(id))
            first << entry;
        seen << id;
    }
    return first;
}

/// "Thursday" and "4 pm" leave the event its hour, or its day.
static std::optional<QDateTime> movedTo(const QString &text, const CalendarEvent &event, const QDateTime &now)
{
    const QDateTime former = event.start.toLocalTime();
    const auto atSameHour = SpokenTime::parseFlexibleDate(text + former.toString(u" 'at' HH:mm"), now, now);
    return atSameHour ? atSameHour : SpokenTime::parseFlexibleDate(text, now, former.date().startOfDay());
}

static Result<CalendarEvent, Outcome> changed(const CalendarEvent &before, const QJsonObject &args,
                                              const QDateTime &now)
{
    const auto textOf = [&args](QLatin1StringView name) { return args[name].toString().trimmed(); };
    CalendarEvent event = before;
    if (const QString title = textOf("new_title"_L1); !title.isEmpty())
        event.title = title;
    if (const QString location = textOf("location"_L1); !location.isEmpty())
        event.location = location;
    if (const QString start = textOf("start"_L1); !start.isEmpty()) {
        const auto moment = movedTo(start, before, now);
        if (!moment)
            return unchanged(u"Its new start was not understood. Write it as yyyy-MM-dd HH:mm."_s);
        event.start = moment->toLocalTime();
        event.isAllDay = before.isAllDay && event.start.time() == QTime(0, 0);
        event.end = event.isAllDay ? event.start.addDays(before.start.daysTo(before.end))
            : before.isAllDay      ? event.start.addSecs(3600)
                                   : event.start.addSecs(before.start.secsTo(before.end));
    }
    if (const QString end = textOf("end"_L1); !end.isEmpty()) {
        const auto moment = endOf({.end = end, .allDay = event.isAllDay}, event.start, now);
        if (!moment || *moment <= event.start)
            return unchanged(u"Its new end was not understood, or is before its start."_s);
        event.end = *moment;
    }
    if (event == before)
        return unchanged(u"It is so already. Say what shall be different."_s);
    return event;
}

static Result<Change, Outcome> planChange(const QJsonObject &args)
{
    const QDateTime now = localNow();
    const QString title = args["title"_L1].toString().trimmed(), day = args["day"_L1].toString().trimmed();
    QDateTime from = now.date().startOfDay(), to = from.addYears(1);
    if (title.isEmpty())
        return unchanged(u"calendar_change needs title."_s);
    if (!day.isEmpty()) {
        const auto moment = SpokenTime::parseFlexibleDate(day, now, now);
        if (!moment)
            return unchanged(u"Its day was not understood. Write it as yyyy-MM-dd."_s);
        from = moment->toLocalTime().date().startOfDay();
        to = from.addDays(1);
    }
    const auto calendars = store().calendars();
    if (!calendars)
        return unchanged(calendars.error().sentence);
    QStringList problems;
    const QList<Entry> all = withoutRepeats(eventsOf(*calendars, from, to, problems));
    const QList<Entry> meant = eventsCalled(title, all);
    if (meant.isEmpty()) {
        return unchanged(u"There is no event “%1”. There is:"_s.arg(title) + (all.isEmpty() ? u" none."_s : listed(all))
                         + (problems.isEmpty() ? QString() : "\nCould not read "_L1 + problems.join(u' ')));
    }
    if (meant.size() > 1)
        return unchanged(u"Several events are called so:"_s + listed(meant), u"Ask which one, and name its day."_s);

    const auto &[event, calendar] = meant.first();
    const bool isDeleted = args["delete"_L1].toVariant().toBool();
    if ((event.repeats && !isDeleted && day.isEmpty()) || event.hasGuests || !store().isWritable(calendar.id)) {
        const QString reason = event.hasGuests ? u"has guests, who must be told"_s
            : event.repeats                    ? u"repeats, and no day of it was named"_s
                                               : u"is in a calendar that can't be changed here"_s;
        const QString program = store().show(event);
        return unchanged(u"%1 %2. Change it in the calendar program."_s.arg(named(event), reason)
                         + (program.isEmpty() ? QString() : u" %1 opened at its day."_s.arg(program)));
    }
    if (isDeleted)
        return Change{event, std::nullopt, calendar.title,
                      day.isEmpty() ? Calendar::Repeats::Go : Calendar::Repeats::Stay};
    const auto after = changed(event, args, now);
    return after ? Result<Change, Outcome>(Change{event, *after, calendar.title}) : after.error();
}

static QString questionOf(const Change &change)
{
    const QString before = timeText(change.before) + endText(change.before);
    const QString calendar = "\nCalendar: "_L1 + change.calendar;
    if (!change.after) {
        const QString question = !change.before.repeats ? u"Delete %1?\n"_s
            : change.repeats == Calendar::Repeats::Go   ? u"Delete %1 on all its days?\n"_s
                                                        : u"Delete %1 on this day?\n"_s;
        return question.arg(named(change.before)) + before + calendar;
    }
    const CalendarEvent &event = *change.after;
    const QString after = timeText(event) + endText(event);
    QString text = event.start == change.before.start ? u"Change %1?"_s.arg(named(change.before))
                                                      : u"Move %1 to %2?"_s.arg(named(change.before), timeText(event));
    text += "\nNow: "_L1 + before;
    if (before != after)
        text += "\nThen: "_L1 + after;
    if (event.title != change.before.title)
        text += "\nNew title: "_L1 + event.title.simplified();
    if (event.location != change.before.location)
        text += "\nNew location: "_L1 + event.location.simplified();
    return text + calendar;
}

/// What the calendar itself lists then tells whether it was done.
static std::optional<QString> problemIn(const Change &change)
{
    const auto &[before, after, calendar, repeats] = change;
    if (const auto problem = after ? store().change(before, *after) : store().remove(before, repeats))
        return problem->sentence;
    const auto lists = [](const CalendarEvent &expected, const QString &id, bool ifUnknown) {
        const auto stored = store().events(expected.calendarId, expected.start.addSecs(-1), expected.end.addSecs(1));
        return !stored ? ifUnknown : std::ranges::any_of(*stored, [&](const CalendarEvent &event) {
            return (id.isEmpty() || event.id == id) && event.start == expected.start && event.title == expected.title;
        });
    };
    // A changed day of an event that repeats is an event of its own: the former must be gone.
    const bool isDone = (!after || lists(*after, before.repeats ? QString() : before.id, false))
        && ((after && !before.repeats) || !lists(before, before.id, true));
    return isDone ? std::nullopt : std::optional(u"The calendar took the change, but does not show it."_s);
}

static Outcome changeEvent(const QJsonObject &args)
{
    const auto change = planChange(args);
    if (!change)
        return change.error();
    if (const auto problem = problemIn(*change))
        return {MacActionResult::failed(u"calendar_change"_s, "Could not change the event. "_L1 + *problem)};
    const CalendarEvent &event = change->after.value_or(change->before);
    const QString program = store().show(event);
    const QString done = change->after ? u"%1 is now on %2."_s : u"Deleted %1, which was on %2."_s;
    return {{.action = u"calendar_change"_s,
             .detail = done.arg(named(event), timeText(event) + endText(event))
                 + (program.isEmpty() ? QString() : u" %1 opened at that day."_s.arg(program))}};
}

QCoro::Task<MacActionResult> MacProductivityService::calendarListCalendars()
{
    return run(listCalendars);
}

QCoro::Task<MacActionResult> MacProductivityService::calendarListEvents(int days, std::optional<QString> calendarFilter,
                                                                        int limit, Reveal reveal)
{
    return run([=] { return listEvents(std::clamp(days, 1, 60), calendarFilter, std::clamp(limit, 1, 40), reveal); });
}

QCoro::Task<MacActionResult> MacProductivityService::calendarCreate(EventRequest request)
{
    return run([request = std::move(request)] { return createEvent(request); });
}

QCoro::Task<Result<QString, MacActionResult>> MacProductivityService::calendarChangeQuestion(QJsonObject args)
{
    co_return co_await Background::ResultOf([args = std::move(args)]() -> Result<QString, MacActionResult> {
        const auto change = planChange(args);
        return change ? Result<QString, MacActionResult>(questionOf(*change)) : change.error().result;
    });
}

QCoro::Task<MacActionResult> MacProductivityService::calendarChange(QJsonObject args)
{
    return run([args = std::move(args)] { return changeEvent(args); });
}

QCoro::Task<std::optional<MacActionResult>> MacProductivityService::revealCalendarApp()
{
    if (!co_await Background::ResultOf([] { return store().open(); }))
        co_return std::nullopt;
    co_return MacActionResult{
        .action = u"calendar_open"_s, .detail = u"Opened Calendar."_s, .evidence = {{u"mode"_s, u"reveal"_s}}};
}
