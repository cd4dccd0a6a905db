/*
 * Lists calendars and events, creates events, and words each answer for a model, with evidence
 * beside it. All public functions but revealCalendarApp hand their work to run(); the static
 * functions do it and return an Outcome, a result with a mark for whether it is logged. Listing
 * narrows the calendars by name, reads them side by side, then sorts and cuts the events. Creating
 * checks title and start before it touches the store, picks a writable calendar, saves the event,
 * reads it back and then shows it.
 */
#include "Desktop/Organizer/MacProductivityServiceCalendar.h"

#include "Desktop/Organizer/OrganizerAction.h"
#include "Language/SpokenTime.h"
#include "Platform/DateText.h"
#include "Platform/Facilities/Calendar.h"
#include "Platform/Platform.h"
#include "Platform/StableSort.h"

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
    // The order decides when an account names two services: "Exchange (Outlook)" gives "Exchange".
    // Without a match, the kind that the store gives is used, and failing that the account's own
    // text.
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
    // "Google calendar" need not stand in a title or account, so a name with "google" in it also
    // keeps the calendars whose kind is Google. An empty name keeps all, because every text
    // contains the empty one.
    const bool isGoogle = name.contains("google"_L1, Qt::CaseInsensitive);
    all.removeIf([&](const CalendarInfo &each) {
        return !isNamed(each, name.trimmed()) && !(isGoogle && calendarSourceKind(each) == "Google"_L1);
    });
    return all;
}

// The titles go into the answer so that a model can correct the name by itself. The list stops at
// 30 to stay short.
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
        // An all-day event ends at the midnight after its last day. One from the 3rd that ends on
        // the 5th at 0:00 gives the 4th, and a one-day event gives its own first day, so nothing
        // is added.
        const QDate lastDay = end.addSecs(-1).date();
        return lastDay > event.start.toLocalTime().date() ? " to "_L1 + DateText::day(lastDay) : QString();
    }
    // An end that is not after the start says nothing about how long the user is busy, so it is
    // left out.
    if (end <= event.start)
        return {};
    // The clock time is enough on the same day; an event that runs past midnight needs the date
    // too.
    return " to "_L1
        + (end.date() == event.start.toLocalTime().date() ? DateText::clock(end.time()) : DateText::moment(end));
}

static QString yesOrNo(bool truth)
{
    return truth ? u"yes"_s : u"no"_s;
}

// Unlike noneNamed, this leaves the log mark at its default.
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
        // A store that answers with no calendars is not an error, hence Partial with a hint
        // instead of a failure.
        return {{Status::Partial, action, u"No calendars available. Add one in your calendar program."_s}, Logged::No};
    }
    QList<CalendarInfo> calendars = *found;
    stableSort(calendars, [](const CalendarInfo &calendar) { return calendar.title.toLower(); });
    // Counts all calendars, although at most 30 are written out below.
    const QString count = QString::number(calendars.size());
    QString detail = count + " calendar(s):"_L1;
    for (const CalendarInfo &each : calendars.mid(0, 30))
        detail += withKind(u"\n• %1 · %2"_s.arg(each.title, each.account.isEmpty() ? u"local"_s : each.account), each);
    return {{.action = action, .detail = detail, .evidence = {{u"count"_s, count}}}};
}

static QString eventLine(const CalendarEvent &event, const CalendarInfo &calendar)
{
    // simplified() folds line breaks into spaces, so that one event stays on one line of the list.
    const QString title = event.title.isEmpty() ? u"(no title)"_s : event.title.simplified();
    const QString line =
        u"\n• %1%2 — %3 (%4)"_s.arg(event.isAllDay ? u"all-day "_s : QString(), timeText(event) + endText(event), title,
                                    withKind(calendar.title, calendar));
    const QString location = event.location.simplified();
    return location.isEmpty() ? line : line + " @ "_L1 + location;
}

static Outcome listEvents(int days, const std::optional<QString> &filter, int limit, Reveal reveal)
{
    const QString action = u"calendar_events"_s;
    const auto all = store().calendars();
    if (!all)
        return unreadable(action, all.error().sentence);
    const QList<CalendarInfo> calendars = calendarsNamed(*all, filter.value_or(QString()));
    // `*filter` is set here: without a filter calendarsNamed keeps everything, so its result
    // cannot be empty while `all` is not. If the store has no calendars at all, the code goes on
    // and reports no events.
    if (calendars.isEmpty() && !all->isEmpty())
        return noneNamed(action, *filter, *all);

    // Start and end of the span come from this one reading of the clock. With one day asked for on
    // a Monday, the span runs from now to the start of Wednesday.
    const QDateTime now = localNow();
    // The whole of the last day: "tomorrow" is asked for as one day, and ends after this time of day.
    const QDateTime end = now.date().addDays(days + 1).startOfDay(now.timeZone());
    QList<std::pair<CalendarEvent, CalendarInfo>> events;
    QStringList problems;
    std::vector<std::future<Calendar::Events>> answers; // asked for together: several accounts may hang
    // The tasks hold references to `calendar`, `now` and `end`. These are declared before
    // `answers`, and a future from std::async waits in its destructor, so they outlive the tasks
    // even if this function is left early.
    for (const CalendarInfo &calendar : std::as_const(calendars))
        answers.push_back(std::async(std::launch::async, [&] { return store().events(calendar.id, now, end); }));
    // Answers are taken in the order of the calendars, not in the order they arrive, which keeps
    // the result the same from call to call. One slow calendar holds up the whole answer.
    for (qsizetype index = 0; index < calendars.size(); ++index) {
        const CalendarInfo &calendar = calendars[index];
        const auto found = answers[size_t(index)].get();
        if (!found)
            problems << calendar.title + ": "_L1 + found.error().sentence;
        for (const CalendarEvent &event : found ? *found : QList<CalendarEvent>())
            events.emplace_back(event, calendar);
    }
    // Fails only if no calendar could be read; otherwise the events found are listed and the
    // problems follow them. The first test is needed because with no calendars both sizes are
    // zero.
    if (!problems.isEmpty() && problems.size() == calendars.size())
        return unreadable(action, problems.join(u' '));
    // Seconds since the epoch compare rightly across time zones. Events with equal starts keep the
    // order of their calendars.
    stableSort(events, [](const auto &entry) { return entry.first.start.toSecsSinceEpoch(); });
    // Without it, a model takes the days after the last listed event for free.
    const QString rest = events.size() > limit
        ? u"\nNot listed: %1 more, the first of them on %2."_s.arg(events.size() - limit)
              .arg(timeText(events[limit].first))
        : QString();
    // Must come after `rest`, which reads the first event that is cut off. With 23 events and a
    // limit of 20, `rest` tells of 3 more and takes its date from index 20.
    events = events.mid(0, limit);

    // show() takes an event, so an empty list passes one that starts now in the first calendar.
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
    // A calendar may carry such a text even though its events were read, so it is told apart from
    // the problems.
    for (const CalendarInfo &each : calendars)
        detail += each.gap.isEmpty() ? QString() : u'\n' + each.gap;
    for (const QString &problem : std::as_const(problems))
        detail += "\nCould not read "_L1 + problem;
    const MacActionResult::Evidence evidence{{u"days"_s, QString::number(days)},
                                             {u"count"_s, QString::number(events.size())},
                                             {u"revealed_calendar"_s, yesOrNo(!program.isEmpty())}};
    // One unread calendar makes the answer Partial, since an empty stretch may then not be free.
    return {{problems.isEmpty() ? Status::Ok : Status::Partial, action, detail, evidence},
            events.isEmpty() ? Logged::No : Logged::Yes};
}

static std::optional<CalendarInfo> pickCalendar(QList<CalendarInfo> calendars, const QString &name,
                                                const QDeadlineTimer &end)
{
    // An exact title ranks 0, the default calendar 1, the others 2. For "work", the calendar
    // "Work" therefore beats a default one called "Homework". When no title is equal to the name,
    // the default one comes first.
    stableSort(calendars, [&name](const CalendarInfo &each) { // "Work" comes before "Homework"
        return each.title.compare(name.trimmed(), Qt::CaseInsensitive) == 0 ? 0 : each.isDefault ? 1 : 2;
    });
    // Asks one calendar after the other and stops at the first that can be written to. The
    // deadline is looked at before each question and does not cut short one that is under way.
    // Once it has passed, the remaining calendars count as not writable, so the caller must check
    // the deadline to know why nothing was found.
    const auto writable = std::ranges::find_if(
        calendars, [&end](const CalendarInfo &each) { return !end.hasExpired() && store().isWritable(each.id); });
    return writable == calendars.end() ? std::nullopt : std::optional(*writable);
}

static Calendar::EventId saveAndReadBack(const CalendarEvent &event)
{
    const auto id = store().save(event);
    if (!id)
        return id;
    // The second on either side gives even an event whose end equals its start a span to be found
    // in.
    const auto stored = store().events(event.calendarId, event.start.addSecs(-1), event.end.addSecs(1));
    // A failed reading counts the same as a missing event: the save was accepted, so the error is
    // marked unsure and createEvent answers Partial instead of Failed.
    if (!stored || std::ranges::find(*stored, *id, &CalendarEvent::id) == stored->end())
        return CalendarError{u"The calendar took it, but does not list it."_s, true};
    return id;
}

// A plain ISO date is read here just for all-day events: one that lasts from the 3rd to the 5th
// has the 6th as its end. Other texts go to SpokenTime along with the start. No value means that
// createEvent chooses the length.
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
                        .isAllDay = request.allDay};
    // Checked before the store is asked for anything, so a bad request changes nothing and gets no
    // log entry.
    if (event.title.isEmpty())
        return {MacActionResult::failed(action, u"calendar_create needs title."_s), Logged::No};
    const QDateTime now = localNow();
    // No start at all means an hour from now. A start that cannot be read is refused instead,
    // since a guess would put the event at a wrong time.
    const auto start =
        request.start.trimmed().isEmpty() ? now.addSecs(3600) : SpokenTime::parseFlexibleDate(request.start, now, now);
    if (!start) {
        return {MacActionResult::failed(action, u"Could not parse start time."_s,
                                        u"Nothing was created. Write it as %1, or as \"tomorrow 3pm\"."_s.arg(
                                            now.addDays(1).toString(u"yyyy-MM-dd 15:00"_s))),
                Logged::No};
    }
    // An all-day event drops the time of day: "tomorrow 3pm" becomes tomorrow's local midnight.
    event.start = event.isAllDay ? start->toLocalTime().date().startOfDay() : *start;
    const auto namedEnd = endOf(request, event.start, now);
    // addDays keeps the end at local midnight when the clocks change, which 24 hours in seconds
    // would not.
    event.end = namedEnd.value_or(event.isAllDay ? event.start.addDays(1) : event.start.addSecs(3600));
    // An end that was given but not understood does not stop the event, so the answer has to say
    // which length it got.
    const QString aboutEnd = namedEnd || request.end.trimmed().isEmpty()
        ? QString()
        : u" Its end was not understood, so it lasts one %1."_s.arg(event.isAllDay ? u"day"_s : u"hour"_s);

    const auto calendars = store().calendars();
    if (!calendars)
        return unreadable(action, calendars.error().sentence);
    const QList<CalendarInfo> named = calendarsNamed(*calendars, request.calendarName);
    if (named.isEmpty() && !calendars->isEmpty())
        return noneNamed(action, request.calendarName, *calendars);
    // Limits the search for a writable calendar, in which each question may have to wait for a
    // server.
    const QDeadlineTimer end(6s);
    const auto calendar = pickCalendar(named, request.calendarName, end);
    // Must come before the next check, or a slow server would be reported as having no writable
    // calendar.
    if (!calendar && end.hasExpired())
        return unreadable(action, u"The calendar server did not answer in time."_s);
    if (!calendar) {
        return {
            MacActionResult::failed(action, u"No writable calendar found."_s,
                                    u"Open your calendar program and ensure at least one account can create events."_s),
            Logged::No};
    }
    // The event needs its calendar before it is saved, as saveAndReadBack looks for it in that
    // same calendar.
    event.calendarId = calendar->id;
    const auto id = saveAndReadBack(event);
    // A plain failure would invite a second try and perhaps a duplicate, so the recovery text asks
    // to look first.
    if (!id && id.error().isUnsure) {
        return {{.status = Status::Partial,
                 .action = action,
                 .detail = u"“%1” may or may not be in the calendar: %2"_s.arg(event.title, id.error().sentence),
                 .recovery = u"Look there with calendar_events before you create it again"_s}};
    }
    if (!id)
        return {MacActionResult::failed(action, "Could not save event: "_L1 + id.error().sentence)};
    // From here on the event is known to be stored, and show() gets it with its id. If no program
    // shows it, the creation still counts as done.
    event.id = *id;

    const QString program = store().show(event);
    const QString lastDay = event.isAllDay ? endText(event) : QString(); // a brain may have counted it wrongly
    const QString kind = calendarSourceKind(*calendar);
    const QString place = kind.isEmpty() ? calendar->title : u"%1 (%2)"_s.arg(calendar->title, kind);
    // The sentence gives the start in local time for reading, the evidence gives it in UTC.
    return {{.action = action,
             .detail = u"Created \"%1\" on %2 at %3."_s.arg(event.title, place, timeText(event) + lastDay) + aboutEnd
                 + (program.isEmpty() ? u" No calendar program here shows it: ask me for it."_s
                                      : u" %1 opened to show it."_s.arg(program)),
             .evidence = {{u"title"_s, event.title},
                          {u"calendar"_s, calendar->title},
                          {u"source"_s, kind.isEmpty() ? u"?"_s : kind},
                          {u"start"_s, event.start.toUTC().toString(Qt::ISODate)},
                          {u"revealed_calendar"_s, yesOrNo(!program.isEmpty())}}}};
}

QCoro::Task<MacActionResult> MacProductivityService::calendarListCalendars()
{
    return run(listCalendars);
}

QCoro::Task<MacActionResult> MacProductivityService::calendarListEvents(int days, std::optional<QString> calendarFilter,
                                                                        int limit, Reveal reveal)
{
    // The closure copies the arguments, because this function may return before the work is done.
    // The clamps keep the list short, and the limit at one or more.
    return run([=] { return listEvents(std::clamp(days, 1, 60), calendarFilter, std::clamp(limit, 1, 40), reveal); });
}

QCoro::Task<MacActionResult> MacProductivityService::calendarCreate(EventRequest request)
{
    // This is not a coroutine, so `request` ends with the call; the closure has to own it.
    return run([request = std::move(request)] { return createEvent(request); });
}

QCoro::Task<std::optional<MacActionResult>> MacProductivityService::revealCalendarApp()
{
    // Does not go through run(), since having no program is answered with no result at all instead
    // of a failed one.
    if (!co_await Background::ResultOf([] { return store().open(); }))
        co_return std::nullopt;
    co_return MacActionResult{
        .action = u"calendar_open"_s, .detail = u"Opened Calendar."_s, .evidence = {{u"mode"_s, u"reveal"_s}}};
}
