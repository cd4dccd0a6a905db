/*
 * Talks to the desktop's calendar server over the session bus. Accounts and calendars both come as
 * key files from one list of sources, which calendars() and userAddresses() fetch and pick from.
 * isWritable(), document() and create() each open one calendar, ask it and close it again through
 * OpenCalendar. answerIn() turns failures on the bus into a CalendarError. The calls block, so
 * they don't belong on a thread that must stay responsive.
 */
#include "Platform/Linux/Organizer/CalendarServer.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Expression.h"
#include "Platform/Linux/BusQuestion.h"
#include "Platform/Linux/Organizer/ICalendar.h"
#include "Platform/Text.h"

#include <QDBusArgument>
#include <QDBusError>
#include <QDeadlineTimer>

using namespace Qt::StringLiterals;

namespace {

constexpr auto names = "org.gnome.evolution.dataserver."_L1;
constexpr auto paths = "/org/gnome/evolution/dataserver/"_L1;
constexpr int limitMs = 8000;

/// An account, a calendar or the like, as its key file has it: "Calendar/BackendName".
using Source = QHash<QString, QString>;
using Answer = Result<QVariantList, CalendarError>;

Answer answerIn(const QDBusMessage &reply)
{
    // A timeout is the only failure here that is marked with true, which sets it apart from the
    // server's own errors.
    if (QDBusError(reply).type() == QDBusError::NoReply)
        return CalendarError{u"The calendar server did not answer in time."_s, true};
    if (reply.type() != QDBusMessage::ReplyMessage)
        return CalendarError{"The calendar server said: "_L1 + reply.errorMessage()};
    return reply.arguments();
}

// "[Calendar]" followed by "BackendName=caldav" is stored as "Calendar/BackendName" with the value
// "caldav". Only the first "=" of a line separates, so values may hold more of them.
Source sourceOf(const QString &keyFile)
{
    Source source;
    QString group;
    for (const QString &line : keyFile.split(u'\n')) {
        if (line.startsWith(u'['))
            group = line.sliced(1).section(u']', 0, 0);
        else
            source[group + u'/' + line.section(u'=', 0, 0)] = line.section(u'=', 1);
    }
    return source;
}

QMap<QString, Source> sourcesIn(const QVariant &managedObjects)
{
    QMap<QString, Source> sources;
    const auto objects = qdbus_cast<QMap<QDBusObjectPath, QMap<QString, QVariantMap>>>(managedObjects);
    for (const auto &interfaces : objects) {
        const QVariantMap source = interfaces.value(names + "Source"_L1);
        sources[source.value(u"UID"_s).toString()] = sourceOf(source.value(u"Data"_s).toString());
    }
    return sources;
}

/// GNOME's libraries bring the names of the server without its programs.
bool isMissing(const QDBusMessage &reply)
{
    return Text::isAmong(reply.errorName(),
                         {u"org.freedesktop.DBus.Error.ServiceUnknown", u"org.freedesktop.DBus.Error.Spawn.ExecFailed",
                          u"org.freedesktop.systemd1.NoSuchUnit"});
}

QDBusMessage allSources()
{
    return BusQuestion{names + "Sources5"_L1,
                       paths + "SourceManager"_L1,
                       u"org.freedesktop.DBus.ObjectManager"_s,
                       u"GetManagedObjects"_s,
                       {},
                       limitMs}
        .reply(QDBusConnection::sessionBus());
}

// The account decides before the calendar: a "caldav" calendar under a "google" account is Google.
// A backend that isn't in the table gives an empty kind.
QString accountKind(const Source &calendar, const Source &account)
{
    static const QHash<QString, QString> kinds{{u"local"_s, u"Local"_s},
                                               {u"caldav"_s, u"CalDAV"_s},
                                               {u"ews"_s, u"Exchange"_s},
                                               {u"webcal"_s, u"Subscribed"_s},
                                               {u"contacts"_s, u"Birthdays"_s}};
    if (account.value(u"Collection/BackendName"_s) == "google"_L1)
        return u"Google"_s;
    return kinds.value(calendar.value(u"Calendar/BackendName"_s));
}

QString defaultCalendarId()
{
    const auto setting = ChildProcess::runBlocking(
        {.program = ChildProcess::find(u"gsettings"_s),
         .arguments = {u"get"_s, u"org.gnome.Evolution.DefaultSources"_s, u"default-calendar"_s},
         .limit = std::chrono::seconds(2)});
    // gsettings prints the id in single quotes, and the part between them is taken.
    const QString id = setting ? QString::fromUtf8(setting->output).section(u'\'', 1, 1) : QString();
    return id.isEmpty() ? u"system-calendar"_s : id;
}

/// The server keeps a calendar open until it is told to close it. All questions share one time limit, as an account
/// that hangs answers none.
class OpenCalendar
{
public:
    // Two steps: the factory gives the calendar's path and service, and then the calendar itself
    // is told to open.
    explicit OpenCalendar(const QString &id)
        : m_place(answerIn(BusQuestion{names + "Calendar8"_L1,
                                       paths + "CalendarFactory"_L1,
                                       names + "CalendarFactory"_L1,
                                       u"OpenCalendar"_s,
                                       {id},
                                       limitMs}
                               .reply(QDBusConnection::sessionBus())))
    {
        std::ignore = ask(u"Open"_s, {}); // its failure shows in the next answer
    }
    // If the factory gave no place, ask() returns at once and nothing is sent.
    ~OpenCalendar() { std::ignore = ask(u"Close"_s, {}); }
    OpenCalendar(const OpenCalendar &) = delete;
    OpenCalendar &operator=(const OpenCalendar &) = delete;

    Answer ask(const QString &method, const QVariantList &arguments,
               const QString &interface = names + "Calendar"_L1) const
    {
        if (!m_place)
            return m_place;
        // At least 1 ms stays, so that Close is still sent after the limit has passed.
        const int leftMs = int(std::max<qint64>(1, m_end.remainingTime()));
        const BusQuestion question{
            m_place->value(1).toString(), m_place->value(0).toString(), interface, method, arguments, leftMs};
        return answerIn(question.reply(QDBusConnection::sessionBus()));
    }

private:
    // Declared before m_place, as members are set up in this order: the limit must already run
    // while the factory is asked.
    const QDeadlineTimer m_end{limitMs};
    const Answer m_place; ///< path and service
};

} // namespace

std::optional<Calendar::Calendars> CalendarServer::calendars()
{
    const QDBusConnection bus = QDBusConnection::sessionBus();
    const QDBusMessage reply = allSources();
    // Three outcomes: none without a bus or server, an error if the server fails to answer, else a
    // list, which may be empty.
    if (!bus.isConnected() || isMissing(reply))
        return std::nullopt;
    const Answer objects = answerIn(reply);
    if (!objects)
        return objects.error();

    const QMap<QString, Source> sources = sourcesIn(objects->value(0));
    const QString defaultId = defaultCalendarId();
    // A source without this key counts as on, and so does the empty account of a calendar without
    // a parent.
    const auto isOn = [](const Source &source) { return source.value(u"Data Source/Enabled"_s) != "false"_L1; };
    QList<CalendarInfo> found;
    for (const auto [id, source] : sources.asKeyValueRange()) {
        const Source account = sources.value(source.value(u"Data Source/Parent"_s));
        // Accounts and mail identities are in the list too, and only a calendar backend marks a
        // calendar. One whose account is off is left out, even if it is on itself.
        if (source.contains(u"Calendar/BackendName"_s) && isOn(source) && isOn(account)) {
            found << CalendarInfo{id, source.value(u"Data Source/DisplayName"_s),
                                  account.value(u"Data Source/DisplayName"_s), accountKind(source, account),
                                  id == defaultId};
        }
    }
    return found;
}

// A failed question gives an empty list. An address that several sources name appears several
// times.
QStringList CalendarServer::userAddresses()
{
    const Answer objects = answerIn(allSources());
    QStringList addresses;
    for (const Source &source : objects ? sourcesIn(objects->value(0)) : QMap<QString, Source>()) {
        for (const QLatin1StringView key : {"Mail Identity/Address"_L1, "Collection/Identity"_L1,
                                            "Authentication/User"_L1, "WebDAV Backend/EmailAddress"_L1}) {
            // Some of these keys may hold a plain user name, which is no address.
            if (const QString address = source.value(key); address.contains(u'@'))
                addresses << address;
        }
    }
    return addresses;
}

bool CalendarServer::isWritable(const QString &calendarId)
{
    // The temporary OpenCalendar lives until the end of this statement, so it closes only after
    // the answer is in. Any failure counts as not writable.
    const Answer property =
        OpenCalendar(calendarId)
            .ask(u"Get"_s, {QString(names + "Calendar"_L1), u"Writable"_s}, u"org.freedesktop.DBus.Properties"_s);
    return property && property->value(0).value<QDBusVariant>().variant().toBool();
}

Result<QByteArray, CalendarError> CalendarServer::document(const QString &calendarId)
{
    const OpenCalendar calendar(calendarId);
    // "#t" is the query that matches every object.
    const Answer objects = calendar.ask(u"GetObjectList"_s, {u"#t"_s});
    if (!objects)
        return objects.error();
    static const Expression fold(uR"(\r?\n[ \t])");
    // The "(?|" makes both forms capture into group 1, and the quoted form allows a colon in the
    // name.
    static const Expression zoneName(uR"re(;TZID=(?|"([^"]+)"|([^:;]+)))re"); // "DTSTART;TZID=Europe/Berlin:2026…"
    // Long lines are unfolded first: a zone name that is broken across two lines would else not be
    // found whole.
    QString components = objects->value(0).toStringList().join("\r\n"_L1).remove(fold) + "\r\n"_L1;
    QSet<QString> zones;
    for (const QRegularExpressionMatch &zone : zoneName->globalMatch(components))
        zones << zone.captured(1);
    for (const QString &zone : std::as_const(zones)) {
        // A zone for which the server has no answer is left out, without failing the whole
        // document.
        if (const Answer rules = calendar.ask(u"GetTimezone"_s, {zone}))
            components += rules->value(0).toString() + "\r\n"_L1;
    }
    return ICalendar::document(components.toUtf8());
}

Calendar::EventId CalendarServer::create(const QString &calendarId, const QByteArray &component)
{
    // The flags are unsigned because the bus tells argument types apart. One component goes in, so
    // the first id is the new event's.
    const Answer ids =
        OpenCalendar(calendarId).ask(u"CreateObjects"_s, {QStringList{QString::fromUtf8(component)}, 0U});
    return ids ? Calendar::EventId(ids->value(0).toStringList().value(0)) : ids.error();
}
