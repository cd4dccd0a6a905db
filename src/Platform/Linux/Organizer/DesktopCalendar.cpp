/*
 * Joins two stores behind one interface: the calendar server, and a calendar file of its own for
 * desktops without one. The calendar's id decides which is used: ownId leads to the file, another
 * id to CalendarServer. Both deliver iCalendar text, so events() parses them the same way, and
 * save() builds the same component for either. show() and open() start other programs and give
 * back an empty name or false when that fails.
 */
#include "Platform/Linux/Organizer/DesktopCalendar.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Linux/Organizer/CalendarServer.h"
#include "Platform/Linux/Organizer/ICalendar.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"

#include <QFileInfo>
#include <QUuid>

#include <ctime>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto ownId = "brillhaven-file"_L1;

CalendarInfo DesktopCalendar::ownCalendar()
{
    return {.id = ownId, .title = u"Brillhaven"_s, .accountKind = u"Local"_s, .isDefault = true};
}

Calendar::Calendars DesktopCalendar::calendars() const
{
    const auto served = CalendarServer::calendars();
    // An empty optional means that there is no server. One that failed holds an error instead,
    // which is passed on below.
    if (!served) {
        CalendarInfo only = ownCalendar();
        only.gap = u"These are only events made here. Those of Thunderbird and other programs can't be read."_s;
        return QList{only};
    }
    // Events saved before there was a server stay reachable: the own calendar joins the list if
    // its file exists, but is no longer the default.
    if (!*served || !QFileInfo::exists(ownFile()))
        return *served;
    CalendarInfo fromBeforeTheServer = ownCalendar();
    fromBeforeTheServer.isDefault = false;
    return **served + QList{fromBeforeTheServer};
}

bool DesktopCalendar::isWritable(const QString &calendarId) const
{
    return calendarId == ownId || CalendarServer::isWritable(calendarId);
}

Calendar::Events DesktopCalendar::events(const QString &calendarId, const QDateTime &from, const QDateTime &to) const
{
    const auto document = calendarId == ownId ? ownDocument() : CalendarServer::document(calendarId);
    if (!document)
        return document.error();
    // The own calendar belongs to no account, so there are no addresses to look up.
    const QStringList addresses = calendarId == ownId ? QStringList() : CalendarServer::userAddresses();
    const Events found = ICalendar::events(*document, from, to, addresses);
    if (!found)
        return found;
    QList<CalendarEvent> events = *found;
    // The parser gets only text, so the calendar's id is filled in here.
    for (CalendarEvent &event : events)
        event.calendarId = calendarId;
    return events;
}

Calendar::EventId DesktopCalendar::save(const CalendarEvent &event)
{
    CalendarEvent named = event;
    // A new id replaces the one the event came with, so saving the same event twice makes two
    // events.
    named.id = QUuid::createUuid().toString(QUuid::WithoutBraces);
    const auto component = ICalendar::component(named, m_platform.clock->now());
    if (!component)
        return component.error();
    if (event.calendarId != ownId)
        return CalendarServer::create(event.calendarId, *component);
    const auto problem = addToOwnFile(*component);
    return problem ? EventId(*problem) : named.id;
}

/// The day in the form of the user's locale, as the C library writes it: GNOME Calendar reads only that.
static QString dayText(QDate day)
{
    // The C library counts months from 0 and years from 1900: 5 March 2026 becomes 5, 2 and 126.
    std::tm parts{.tm_mday = day.day(), .tm_mon = day.month() - 1, .tm_year = day.year() - 1900};
    std::array<char, 64> text{};
    std::strftime(text.data(), text.size(), "%x", &parts);
    return QString::fromLocal8Bit(text.data());
}

QString DesktopCalendar::show(const CalendarEvent &event)
{
    if (event.calendarId == ownId) // no other program shows this file
        return {};
    if (const QString gnome = ChildProcess::find(u"gnome-calendar"_s); !gnome.isEmpty()) {
        // Its day, and not the event itself: the box in which that appears takes all keys and clicks.
        const QString day = dayText(event.start.toLocalTime().date());
        return ChildProcess::startDetached(gnome, {"--date="_L1 + day}) ? u"GNOME Calendar"_s : QString();
    }
    // Other programs, such as Thunderbird, don't show the server's calendars.
    const QString evolution = ChildProcess::find(u"evolution"_s);
    const bool isShown = !evolution.isEmpty() && ChildProcess::startDetached(evolution, {u"-c"_s, u"calendar"_s});
    return isShown ? u"Evolution"_s : QString();
}

bool DesktopCalendar::open()
{
    const auto handler = ChildProcess::runBlocking(
        {.program = ChildProcess::find(u"xdg-mime"_s), .arguments = {u"query"_s, u"default"_s, u"text/calendar"_s}});
    // "org.gnome.Calendar.desktop" gives "org.gnome.Calendar".
    const QString entry =
        handler ? QString::fromUtf8(handler->output).trimmed().section(".desktop"_L1, 0, 0) : QString();
    // Thunderbird is used only if it handles calendar files; otherwise GNOME Calendar comes before
    // whatever handler is set.
    const QString mail = ChildProcess::find(u"thunderbird"_s);
    if (!mail.isEmpty() && entry.contains("thunderbird"_L1, Qt::CaseInsensitive))
        return ChildProcess::startDetached(mail, {u"-calendar"_s}); // without this it would show the mail
    if (const QString gnome = ChildProcess::find(u"gnome-calendar"_s); !gnome.isEmpty())
        return ChildProcess::startDetached(gnome, {});
    // The handler may be a text editor, which opens calendar files too.
    return entry.contains(QRegularExpression(u"(?i)calendar|organizer|evolution"_s))
        && m_platform.applications->launch(entry);
}

QString DesktopCalendar::ownFile() const
{
    return m_platform.folders.data + "/Brillhaven/calendar.ics"_L1;
}

Result<QByteArray, CalendarError> DesktopCalendar::ownDocument() const
{
    // Before the first save there is no file, which reads as an empty calendar and not as an
    // error.
    if (!QFileInfo::exists(ownFile()))
        return ICalendar::document({});
    const QByteArray text = Files::read(ownFile()).value_or(QByteArray());
    if (!ICalendar::isDocument(text))
        return CalendarError{u"%1 is damaged."_s.arg(ownFile())};
    return text;
}

/// Inserts the event as text, so that whatever else the file holds stays as it is.
std::optional<CalendarError> DesktopCalendar::addToOwnFile(const QByteArray &component)
{
    // Held from reading to replacing: two saves at once would else start from the same text, and
    // the later would drop the earlier's event.
    const std::scoped_lock lock(m_writing);
    const auto stored = ownDocument();
    // A damaged file is moved aside, so that a new one can begin without destroying it. If that
    // fails, nothing is written.
    if (!stored && !Files::moveAside(ownFile()))
        return stored.error();
    QByteArray text = stored ? *stored : ICalendar::document({});
    // The last closing line is the calendar's own, so the event lands inside it, after the others.
    text.insert(text.lastIndexOf("END:VCALENDAR"), component);
    const auto written = Files::replace(ownFile(), text, Files::Readers::OwnerOnly);
    return written ? std::nullopt : std::optional(CalendarError{written.error().sentence});
}
