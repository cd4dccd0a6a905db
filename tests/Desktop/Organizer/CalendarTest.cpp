#include "Desktop/Organizer/MacProductivityServiceCalendar.h"

#include "Platform/Linux/Organizer/DesktopCalendar.h"
#include "Platform/Linux/Organizer/ICalendar.h"
#include "Platform/Storage/Files.h"

#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

#include <QTimeZone>

using namespace Qt::StringLiterals;
using namespace MacProductivityService;

namespace {

/// The program's own calendar file under several names, whatever server this desktop has.
struct FileCalendars : DesktopCalendar
{
    using DesktopCalendar::DesktopCalendar;

    QList<CalendarInfo> others;

    Calendars calendars() const override { return others + QList{ownCalendar()}; }
    bool isWritable(const QString &id) const override { return id != "holidays"_L1; }
    Events events(const QString &id, const QDateTime &from, const QDateTime &to) const override
    {
        if (id == "holidays"_L1)
            return CalendarError{u"It is offline."_s};
        return id == "team"_L1 ? QList<CalendarEvent>() : DesktopCalendar::events(id, from, to);
    }
    EventId save(const CalendarEvent &event) override { return event.calendarId == "team"_L1 ? EventId(u"1"_s) : DesktopCalendar::save(event); }
    QString show(const CalendarEvent &event) override { return event.calendarId == "team"_L1 ? u"Evolution"_s : QString(); }
};

QString said(QCoro::Task<MacActionResult> action)
{
    return wait(std::move(action)).toolLine();
}

struct Calendars : testing::Test
{
    Calendars() { ::tzset(); }

    static QString events() { return said(calendarListEvents(100, {}, 20, Reveal::Yes)); }
    QString file() const { return platform.folders.data + "/Brillhaven/calendar.ics"_L1; }

    struct ZoneAfterwards
    {
        ~ZoneAfterwards() { ::tzset(); }
    } zoneAfterwards;
    TestVariable zone{"TZ", "Europe/Berlin"};
    TestPlatform platform;
    FileCalendars &store = platform.use<FileCalendars>(platform.calendar, platform);
};

} // namespace

TEST_F(Calendars, unrollRepeatsAcrossSummerTime)
{
    const QByteArray document = ICalendar::document(R"(BEGIN:VEVENT
UID:weekly
SUMMARY:Standup
DTSTART;TZID=Europe/Berlin:20260303T090000
DTEND;TZID=Europe/Berlin:20260303T100000
RRULE:FREQ=WEEKLY
EXDATE;TZID=Europe/Berlin:20260407T090000
END:VEVENT
BEGIN:VEVENT
UID:weekly
SUMMARY:Moved
RECURRENCE-ID;TZID=Europe/Berlin:20260414T090000
DTSTART;TZID=Europe/Berlin:20260415T110000
DURATION:PT1H
END:VEVENT
BEGIN:VEVENT
UID:floating
SUMMARY:Lunch
ATTENDEE;PARTSTAT=ACCEPTED:mailto:ann@example.org
ATTENDEE;PARTSTAT=DECLINED:mailto:bob@example.org
DTSTART:20260330T120000
END:VEVENT
BEGIN:VEVENT
UID:declined
SUMMARY:Dinner
ATTENDEE;CN="Ann";PARTSTAT=DECLINED;ROLE=REQ-PARTICIPANT:MAILTO:Ann@example.org
DTSTART:20260330T190000
END:VEVENT
BEGIN:VEVENT
UID:over
SUMMARY:Yesterday
DTSTART;VALUE=DATE:20260323
DTEND;VALUE=DATE:20260324
END:VEVENT
BEGIN:VEVENT
UID:running
SUMMARY:Fair
DTSTART;VALUE=DATE:20260323
DTEND;VALUE=DATE:20260325
END:VEVENT
)");
    const auto found = ICalendar::events(document, QDateTime({2026, 3, 24}, {9, 30}), QDateTime({2026, 4, 16}, {0, 0}),
                                         {u"ann@example.org"_s});
    ASSERT_TRUE(found);
    QStringList lines;
    for (const CalendarEvent &event : *found)
        lines << event.start.toString(u"MM-dd HH:mm ") + event.title;
    lines.sort();
    EXPECT_EQ(lines.join(u", "), u"03-23 00:00 Fair, 03-24 09:00 Standup, 03-30 12:00 Lunch, 03-30 19:00 Dinner (declined by the user), 03-31 09:00 Standup, 04-15 11:00 Moved"_s);
}

TEST_F(Calendars, areNotHeldUpByARuleWithoutEnd)
{
    const struct { const char *start, *rule, *titles; } cases[] = {
        {"20200101", "SECONDLY;COUNT=2000000000", ""},
        {"20260324", "HOURLY;BYMONTH=2;BYMONTHDAY=30", "Invited (its repeats are not listed)"},
        {"20260324", "HOURLY;INTERVAL=4;COUNT=2", "Invited, Invited"},
    };
    for (const auto &[start, rule, titles] : cases) {
        const QByteArray event = "BEGIN:VEVENT\nUID:a\nSUMMARY:Invited\nDTSTART:"_ba + start + "T100000Z\nRRULE:FREQ=" + rule + "\nEND:VEVENT\n";
        const auto found = ICalendar::events(ICalendar::document(event), QDateTime({2026, 3, 23}, {0, 0}), QDateTime({2026, 3, 30}, {0, 0}));
        ASSERT_TRUE(found);
        QStringList listed;
        for (const CalendarEvent &each : *found)
            listed << each.title;
        EXPECT_EQ(listed.join(u", "), QLatin1String(titles)) << rule;
    }
}

TEST_F(Calendars, listWhatWasMadeAndMakeNothingOfWhatCannotBeRead)
{
    EXPECT_EQ(said(calendarCreate({.title = u"Dentist"_s, .start = u"next week"_s})), u"FAILED: calendar_create — Could not parse start time. recovery=Nothing was created. Write it as %1 15:00, or as \"tomorrow 3pm\"."_s
                  .arg(platform.clock->now().toLocalTime().addDays(1).toString(u"yyyy-MM-dd")));
    EXPECT_TRUE(said(calendarCreate({.title = u"Back"_s, .start = u"in 2 hours"_s, .end = u"now"_s})).contains("end before it starts"_L1));
    EXPECT_EQ(events(), u"OK: calendar_events — No events in the next 60 day(s). [count=0 days=60 revealed_calendar=no]"_s);

    const QString hostile = u"A; b,\r\nEND:VEVENT\r\nBEGIN:VEVENT\\"_s;
    EXPECT_TRUE(said(calendarCreate({.title = u"Offsite"_s, .start = u"in 2 days"_s, .allDay = true})).startsWith("OK:"_L1));
    const QString made = said(calendarCreate({.title = hostile, .start = u"tomorrow 3pm"_s, .end = u"later"_s, .location = u" Pier 4 "_s}));
    EXPECT_TRUE(made.startsWith("OK:"_L1) && made.contains("lasts one hour"_L1)) << made.toStdString();
    const QStringList lines = events().split(u'\n');
    ASSERT_EQ(lines.size(), 3) << lines.join(u'\n').toStdString();
    EXPECT_TRUE(lines[1].endsWith(u"— A; b, END:VEVENT BEGIN:VEVENT\\ (Brillhaven · Local) @ Pier 4"_s)) << lines[1].toStdString();
    EXPECT_TRUE(lines[1].contains(u"15:00 to 16:00 — "_s)) << lines[1].toStdString();
    EXPECT_TRUE(lines[2].startsWith(u"• all-day "_s));

    const QString offsite = lines[2].mid(10).section(u" —"_s, 0, 0);
    EXPECT_TRUE(said(calendarListEvents(7, {}, 1, Reveal::No)).contains(u"\nNot listed: 1 more, the first of them on %1."_s.arg(offsite)));

    store.others = {{.id = u"team"_s, .title = u"Brillhaven team"_s}}; // which nobody could write to here
    EXPECT_TRUE(said(calendarCreate({.title = u"Mine"_s, .calendarName = u"brillhaven"_s})).contains("on Brillhaven (Local)"_L1));
    EXPECT_TRUE(said(calendarListEvents(1, u"team"_s, 20, Reveal::Yes)).contains("Evolution opened"_L1));
    EXPECT_TRUE(said(calendarCreate({.title = u"Standup"_s, .calendarName = u"team"_s})).startsWith(u"PARTIAL: calendar_create — “Standup” may or may not be"_s))
        << "it was taken, but isn't listed";
    for (const auto &answer : {said(calendarCreate({.title = u"Yoga"_s, .calendarName = u"Sports"_s})), said(calendarListEvents(1, u"Sports"_s, 20, Reveal::Yes))})
        EXPECT_TRUE(answer.contains(u"There is no calendar “Sports”. There is: Brillhaven team, Brillhaven."_s)) << answer.toStdString();
}

TEST_F(Calendars, thatCannotBeReadAreNamedAndNeverOverwritten)
{
    store.others = {{.id = u"holidays"_s, .title = u"Holidays"_s}};
    EXPECT_TRUE(said(calendarCreate({.title = u"Lost"_s, .calendarName = u"holidays"_s})).startsWith("FAILED:"_L1));
    EXPECT_TRUE(said(calendarCreate({.title = u"Kept"_s})).contains("on Brillhaven (Local)"_L1));
    EXPECT_TRUE(events().contains(QRegularExpression(u"(?s)^PARTIAL.*Kept.*Could not read Holidays: It is offline."_s)));

    const QByteArray cutOff = Files::read(file())->chopped(30);
    ASSERT_TRUE(Files::replace(file(), cutOff));
    EXPECT_TRUE(events().startsWith("FAILED:"_L1));
    EXPECT_TRUE(said(calendarCreate({.title = u"New"_s})).startsWith("OK:"_L1));
    const QFileInfoList files = QFileInfo(file()).dir().entryInfoList(QDir::Files);
    EXPECT_TRUE(std::ranges::any_of(files, [&](const QFileInfo &each) { return Files::read(each.filePath()) == cutOff; }));
}
