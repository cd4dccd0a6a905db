/*
 * Turns iCalendar text into calendar events and back, through libical's functions, which are
 * resolved at run time. `events` parses a document, finds which occurrences are replaced, expands
 * each event into time spans and makes a `CalendarEvent` of each. `component` goes the other way
 * for one event, and `document` wraps such texts into a calendar. The entry points that call the
 * library check `isLoaded` first, because the function pointers may be null otherwise, and hold
 * one mutex until their libical objects are freed. The helpers rely on both and take no lock of
 * their own.
 */
#include "Platform/Linux/Organizer/ICalendar.h"

#include "Platform/Expression.h"

#include <QLibrary>

#include <libical/ical.h>

#include <mutex>
#include <set>

using namespace Qt::StringLiterals;

// clang-format off
#define ICAL_FUNCTIONS(F) \
    F(parser_parse_string) F(component_new_vevent) F(component_free) F(component_isa) F(component_as_ical_string_r) \
    F(component_get_first_component) F(component_get_next_component) F(component_foreach_recurrence) \
    F(component_get_first_property) F(property_get_datetime_with_component) F(component_get_status) \
    F(component_get_uid) F(component_get_summary) F(component_get_location) F(component_get_dtstart) \
    F(component_get_duration) F(durationtype_as_int) F(component_set_uid) F(component_set_summary) \
    F(component_set_location) F(component_set_description) F(component_set_dtstart) F(component_set_dtend) \
    F(component_set_dtstamp) F(time_from_string) F(time_as_timet_with_zone) F(memory_free_buffer) \
    F(component_get_next_property) F(component_remove_property) F(property_get_value_as_string) F(property_free) \
    F(property_get_parameter_as_string)
// clang-format on

namespace {

/// The functions of libical, loaded at first use: linking it would slow every start of the program.
struct ICalLibrary
{
#define ICAL_MEMBER(name) decltype(&ical##name) name = nullptr;
    ICAL_FUNCTIONS(ICAL_MEMBER)
#undef ICAL_MEMBER
    bool isLoaded = true;
};

const ICalLibrary &ical()
{
    // Runs once, even if several threads get here together, and the outcome stays for the life of
    // the process: a library installed later is found after a restart. The `QLibrary` may go out
    // of scope, as its destructor unloads nothing. One unresolved name is enough to clear
    // `isLoaded`.
    static const ICalLibrary functions = [] {
        QLibrary library(u"ical"_s, 3);
        ICalLibrary found;
#define ICAL_RESOLVE(name)                                                              \
    found.name = reinterpret_cast<decltype(found.name)>(library.resolve("ical" #name)); \
    found.isLoaded &= found.name != nullptr;
        ICAL_FUNCTIONS(ICAL_RESOLVE)
#undef ICAL_RESOLVE
        return found;
    }();
    return functions;
}

std::mutex oneAtATime; // the library shares its time zones between threads

using Component = std::unique_ptr<icalcomponent, void (*)(icalcomponent *)>;

CalendarError noLibrary()
{
    return {u"The calendar library, libical, is not installed."_s};
}

// Null if the text can't be parsed or if its outermost component is no VCALENDAR, such as a lone
// VEVENT. The deleter frees the whole tree, including the events that `eventsIn` returns.
Component parsed(const QByteArray &text)
{
    Component root(ical().parser_parse_string(text.constData()), ical().component_free);
    if (root && ical().component_isa(root.get()) != ICAL_VCALENDAR_COMPONENT)
        root.reset();
    return root;
}

// The "Z" makes the library read a time in UTC: 14:30 on 1 May 2024 at +02:00 becomes
// "20240501T123000Z".
icaltimetype inUtc(const QDateTime &time)
{
    return ical().time_from_string(time.toUTC().toString(u"yyyyMMddTHHmmssZ").toLatin1().constData());
}

// Without a time part, as in "20240501", the library reads a date, which makes an event an all-day
// one.
icaltimetype asDay(QDate day)
{
    return ical().time_from_string(day.toString(u"yyyyMMdd").toLatin1().constData());
}

// The pointers belong to `root` and must not outlive it.
QList<icalcomponent *> eventsIn(icalcomponent *root)
{
    QList<icalcomponent *> found;
    for (auto *event = ical().component_get_first_component(root, ICAL_VEVENT_COMPONENT); event;
         event = ical().component_get_next_component(root, ICAL_VEVENT_COMPONENT))
        found << event;
    return found;
}

/// A repeating event's occurrence that was moved is an event of its own, which names the occurrence that it replaces.
std::set<std::pair<QString, time_t>> replacedOccurrences(const QList<icalcomponent *> &events)
{
    std::set<std::pair<QString, time_t>> replaced;
    for (icalcomponent *event : events) {
        if (icalproperty *original = ical().component_get_first_property(event, ICAL_RECURRENCEID_PROPERTY)) {
            const icaltimetype time = ical().property_get_datetime_with_component(original, event);
            // The original start is kept in seconds, like the start of a span, so that `events`
            // can look a span up directly. A time without a zone counts as UTC in both.
            replaced.emplace(QString::fromUtf8(ical().component_get_uid(event)),
                             ical().time_as_timet_with_zone(time, time.zone));
        }
    }
    return replaced;
}

/// The library walks a rule step by step and can't be interrupted. So an invitation that repeats every second, or every
/// hour of February 30th, would keep it busy for good. True if there was such a rule.
bool dropEndlessRules(icalcomponent *event)
{
    // "FREQ=SECONDLY", "FREQ=HOURLY;BYMONTH=2;BYMONTHDAY=30", "FREQ=DAILY;BYMINUTE=0,1,2"
    static const Expression endless(uR"(FREQ=(?:SECONDLY|MINUTELY|HOURLY.*;BY)|BY(?:MINUTE|SECOND)=\d+,)");
    // Gathered first and removed afterwards, because the library keeps the position of the walk in
    // the event itself.
    QList<icalproperty *> dropped;
    for (const icalproperty_kind kind : {ICAL_RRULE_PROPERTY, ICAL_EXRULE_PROPERTY}) {
        for (icalproperty *rule = ical().component_get_first_property(event, kind); rule;
             rule = ical().component_get_next_property(event, kind)) {
            if (QString::fromUtf8(ical().property_get_value_as_string(rule)).contains(endless))
                dropped << rule;
        }
    }
    // Removing a rule only detaches it: the event no longer frees it, so that is done here. The
    // event itself stays, with its first occurrence.
    for (icalproperty *rule : std::as_const(dropped)) {
        ical().component_remove_property(event, rule);
        ical().property_free(rule);
    }
    return !dropped.isEmpty();
}

/// The user, who has these addresses, has declined the invitation.
bool hasDeclined(icalcomponent *event, const QStringList &addresses)
{
    for (icalproperty *guest = ical().component_get_first_property(event, ICAL_ATTENDEE_PROPERTY); guest;
         guest = ical().component_get_next_property(event, ICAL_ATTENDEE_PROPERTY)) {
        const QString address = QString::fromUtf8(ical().property_get_value_as_string(guest)).section(u':', -1);
        if (addresses.contains(address, Qt::CaseInsensitive)
            && qstricmp(ical().property_get_parameter_as_string(guest, "PARTSTAT"), "DECLINED") == 0)
            return true;
    }
    return false;
}

QList<icaltime_span> spansOf(icalcomponent *event, const QDateTime &from, const QDateTime &to)
{
    // A C function pointer can't carry captures, so the list comes in through the last argument.
    // Beyond 10,000 spans the list stops growing, but the library still walks on to the end of the
    // range.
    const auto keep = [](icalcomponent *, icaltime_span *span, void *into) {
        if (auto &spans = *static_cast<QList<icaltime_span> *>(into); spans.size() < 10'000)
            spans << *span;
    };
    QList<icaltime_span> spans;
    ical().component_foreach_recurrence(event, inUtc(from), inUtc(to), keep, &spans);
    return spans;
}

CalendarEvent occurrence(icalcomponent *event, const icaltime_span &span)
{
    const icaltimetype first = ical().component_get_dtstart(event);
    // A time with a zone becomes local. One without keeps its digits: 09:00 arrives here as 09:00
    // UTC and leaves as 09:00 local time.
    const auto momentOf = [&first](time_t seconds) {
        // The library takes a time without a zone for one in UTC.
        const QDateTime utc = QDateTime::fromSecsSinceEpoch(seconds, Qt::UTC);
        return first.zone && !first.is_date ? utc.toLocalTime() : QDateTime(utc.date(), utc.time());
    };
    CalendarEvent found{.id = QString::fromUtf8(ical().component_get_uid(event)),
                        .title = QString::fromUtf8(ical().component_get_summary(event)),
                        .location = QString::fromUtf8(ical().component_get_location(event)),
                        .start = momentOf(span.start),
                        .end = momentOf(span.end),
                        .isAllDay = first.is_date != 0};
    if (found.isAllDay) { // the library's span is a day too long
        // From 1 May to an exclusive end on 3 May there are 172,800 seconds, so 2 days, and the
        // event ends as 3 May starts. A length below one day counts as a day.
        const int days = ical().durationtype_as_int(ical().component_get_duration(event)) / 86'400;
        const QDate day = QDateTime::fromSecsSinceEpoch(span.start, Qt::UTC).date();
        found.start = day.startOfDay();
        found.end = day.addDays(std::max(days, 1)).startOfDay();
    }
    return found;
}

} // namespace

// Each text in `components` must end with a line break, or the closing line would be glued to its
// last one.
QByteArray ICalendar::document(const QByteArray &components)
{
    return "BEGIN:VCALENDAR\r\nVERSION:2.0\r\nPRODID:-//Brillhaven//EN\r\n" + components + "END:VCALENDAR\r\n";
}

bool ICalendar::isDocument(const QByteArray &text)
{
    const std::scoped_lock lock(oneAtATime);
    // The last line is compared too, so that text cut off before its end is refused whatever the
    // parser makes of it.
    return ical().isLoaded && text.trimmed().endsWith("END:VCALENDAR") && parsed(text);
}

Calendar::Events ICalendar::events(const QByteArray &document, const QDateTime &from, const QDateTime &to,
                                   const QStringList &userAddresses)
{
    if (!ical().isLoaded)
        return noLibrary();
    const std::scoped_lock lock(oneAtATime);
    // Declared after the lock, so the tree is freed before the lock is released.
    const Component root = parsed(document);
    if (!root)
        return CalendarError{u"It is damaged."_s};

    const QList<icalcomponent *> all = eventsIn(root.get());
    // Taken from all events, before the loop skips the cancelled ones: a cancelled replacement
    // still hides the occurrence that it names.
    const auto replaced = replacedOccurrences(all);
    QList<CalendarEvent> found;
    for (icalcomponent *event : all) {
        if (ical().component_get_status(event) == ICAL_STATUS_CANCELLED)
            continue;
        // A replacement may start when its original did, if only its title changed. `replaced`
        // then holds its own start, so it must be exempt from that check.
        const bool isOriginal = !ical().component_get_first_property(event, ICAL_RECURRENCEID_PROPERTY);
        // This has to come before `spansOf`, which would otherwise walk the endless rules.
        const QString remark = (hasDeclined(event, userAddresses) ? u" (declined by the user)"_s : QString())
            + (dropEndlessRules(event) ? u" (its repeats are not listed)"_s : QString());
        // A day more on each side: times without a zone count as UTC here, and become local only in `occurrence`.
        for (const icaltime_span &span : spansOf(event, from.addDays(-1), to.addDays(1))) {
            CalendarEvent each = occurrence(event, span);
            each.title += remark;
            // Drops what the extra days brought in. With `from` at 10:00, an event from 9:00 to
            // 10:00 is left out, but one without length at 10:00 is kept.
            const bool overlaps = each.start < to && (each.end > from || each.start == from);
            if (overlaps && !(isOriginal && replaced.contains({each.id, span.start})))
                found << each;
        }
    }
    return found;
}

Result<QByteArray, CalendarError> ICalendar::component(const CalendarEvent &event, const QDateTime &now)
{
    if (!ical().isLoaded)
        return noLibrary();
    if (event.end < event.start)
        return CalendarError{u"It would end before it starts."_s};
    const std::scoped_lock lock(oneAtATime);
    const Component owned(ical().component_new_vevent(), ical().component_free);
    icalcomponent *made = owned.get();
    ical().component_set_uid(made, event.id.toUtf8().constData());
    ical().component_set_dtstamp(made, inUtc(now));
    ical().component_set_summary(made, event.title.toUtf8().constData());
    const QDate firstDay = event.start.toLocalTime().date();
    // The end is exclusive, so a second is taken off to find the last day: 1 May 00:00 to 3 May
    // 00:00 ends on 2 May, and DTEND, exclusive as well, is 3 May. If the event ends at the
    // midnight when it starts, `std::max` keeps the last day from being 30 April.
    const QDate dayAfter = std::max(event.end.toLocalTime().addSecs(-1).date(), firstDay).addDays(1);
    ical().component_set_dtstart(made, event.isAllDay ? asDay(firstDay) : inUtc(event.start));
    ical().component_set_dtend(made, event.isAllDay ? asDay(dayAfter) : inUtc(event.end));
    if (!event.location.isEmpty())
        ical().component_set_location(made, event.location.toUtf8().constData());
    if (!event.notes.isEmpty())
        ical().component_set_description(made, event.notes.toUtf8().constData());
    // The caller owns the buffer of the `_r` function, and it has to go back to libical's own
    // allocator. `QByteArray` copies it first.
    const std::unique_ptr<char, void (*)(void *)> text(ical().component_as_ical_string_r(made),
                                                       ical().memory_free_buffer);
    return QByteArray(text.get());
}
