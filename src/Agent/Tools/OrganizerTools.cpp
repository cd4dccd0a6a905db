#include "Agent/Tools/ToolTable.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Desktop/Organizer/MacProductivityServiceCalendar.h"
#include "Desktop/Organizer/MacProductivityServiceNotes.h"
#include "Platform/Text.h"
#include "Windows/MacAppLauncher.h"

using namespace Qt::StringLiterals;
using namespace MacProductivityService;
using namespace ToolTable;

static Action calendarOpen(QString provider)
{
    if (provider.contains("google"_L1) || Text::isAmong(provider, {u"gcal", u"g calendar"}))
        co_return co_await MacAppLauncher::openPathOrURL(u"https://calendar.google.com"_s);
    if (const auto revealed = co_await revealCalendarApp())
        co_return *revealed;
    co_return co_await MacAppLauncher::openApp(u"Calendar"_s);
}

static Action createNote(const Use &use)
{
    return notesCreate(use.args.text(u"title"), use.args.text(u"body"), use.args.text(u"folder"));
}

static Action addToNote(const Use &use)
{
    return notesAppend(use.args.text(u"title"), use.args.text(u"text"));
}

static Action searchNotes(const Use &use)
{
    return notesSearch(use.args.text(u"query"), use.args.intArg(u"limit").value_or(8));
}

static Action openNote(const Use &use)
{
    return notesOpen(use.args.text(u"query"));
}

static Action listCalendars(const Use &)
{
    return calendarListCalendars();
}

static Action listEvents(const Use &use)
{
    const ToolArguments &args = use.args;
    return calendarListEvents(args.intArg(u"days").value_or(7), args.optionalText(u"calendar"),
                              args.intArg(u"limit").value_or(20),
                              ChatTurnOrigins::isLocal(use.origin) ? Reveal::Yes : Reveal::No);
}

static Action createEvent(const Use &use)
{
    const ToolArguments &args = use.args;
    const QJsonValue start = args.values["start"_L1];
    const bool isLeftOut = start.isUndefined() || start.isNull();
    const QString when = isLeftOut ? QString() : start.toString(u"?"_s); // a number is no time, but not none either
    return calendarCreate({args.text(u"title"), when, args.text(u"end"), args.text(u"calendar"), args.text(u"location"),
                           args.text(u"notes"), args.isTrue(u"all_day")});
}

static Action openCalendar(const Use &use)
{
    return calendarOpen(use.args.text(u"provider").trimmed().toLower());
}

Rows ToolTable::organizerRows()
{
    static constexpr Row rows[] = {
        {u"notes_create", createNote},
        {u"notes_append", addToNote},
        {u"notes_search", searchNotes},
        {u"notes_open", openNote, Row::StayWithUser},
        {u"calendar_list", listCalendars},
        {u"calendar_events", listEvents, Row::Kept},
        {u"calendar_create", createEvent, Row::Kept},
        {u"calendar_open", openCalendar, Row::StayWithUser},
    };
    return rows;
}
