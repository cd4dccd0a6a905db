#include "Platform/Linux/Terminals/KonsoleTab.h"

#include "Platform/Expression.h"
#include "Platform/Linux/BusQuestion.h"

using namespace Qt::StringLiterals;

constexpr auto sessionInterface = "org.kde.konsole.Session"_L1;

static QVariant askKonsole(const QString &service, const QString &path, const QString &interface, const QString &method,
                           const QVariantList &arguments = {})
{
    return BusQuestion{service, path, interface, method, arguments}.answer(QDBusConnection::sessionBus());
}

QString KonsoleTab::serviceOf(int pid)
{
    for (const QString &name : {u"org.kde.konsole-%1"_s.arg(pid), u"org.kde.konsole"_s}) {
        if (BusQuestion::processOf(name).answer(QDBusConnection::sessionBus()).toInt() == pid)
            return name;
    }
    return {};
}

/// The numbers of Konsole's windows or sessions, in the order in which they were opened.
static QList<int> numbersIn(const QString &service, const QString &path)
{
    static const Expression node(uR"re(<node name="\D*(\d+)")re");
    const QString listing =
        askKonsole(service, path, u"org.freedesktop.DBus.Introspectable"_s, u"Introspect"_s).toString();
    QList<int> numbers;
    for (const QRegularExpressionMatch &found : node->globalMatch(listing))
        numbers << found.captured(1).toInt();
    std::ranges::sort(numbers);
    return numbers;
}

/// Konsole's own number of a window; none if it doesn't tell.
static std::optional<int> numberOf(const QString &service, WindowId window)
{
    // Konsole numbers its windows twice, and the numbers differ once a window was closed. Both lists, and the ids of X,
    // begin with the oldest window, so its place in one list tells its place in the other.
    QList<qlonglong> ids;
    for (const int number : numbersIn(service, u"/konsole"_s))
        ids << askKonsole(service, u"/konsole/MainWindow_%1"_s.arg(number), u"org.kde.KMainWindow"_s, u"winId"_s)
                   .toLongLong();
    std::ranges::sort(ids);
    const QList<int> windows = numbersIn(service, u"/Windows"_s);
    const qsizetype place = ids.indexOf(window);
    return place < 0 || ids.size() != windows.size() ? std::nullopt : std::optional(windows[place]);
}

static std::optional<KonsoleTab::Titles> titlesOf(const QString &service, const QString &path)
{
    const QVariant local = askKonsole(service, path, sessionInterface, u"tabTitleFormat"_s, {0});
    const QVariant remote = askKonsole(service, path, sessionInterface, u"tabTitleFormat"_s, {1});
    const QVariant shown = askKonsole(service, path, sessionInterface, u"title"_s, {1});
    if (!local.isValid() || !remote.isValid() || !shown.isValid())
        return {};
    return KonsoleTab::Titles{local.toString(), remote.toString(), shown.toString()};
}

std::unique_ptr<KonsoleTab> KonsoleTab::of(const TerminalSeat &seat, WindowId left)
{
    const QString service = seat.host == TerminalSeat::Host::Konsole ? serviceOf(seat.hostPid) : QString();
    if (service.isEmpty())
        return {};

    for (const int number : numbersIn(service, u"/Windows"_s)) {
        const auto askWindow = [&](const QString &method, const QVariantList &arguments) {
            return askKonsole(service, u"/Windows/%1"_s.arg(number), u"org.kde.konsole.Window"_s, method, arguments);
        };
        for (const QString &session : askWindow(u"sessionList"_s, {}).toStringList()) {
            const QString path = "/Sessions/"_L1 + session;
            if (askKonsole(service, path, sessionInterface, u"processId"_s).toInt() != seat.leader)
                continue;
            const bool isLeft = left && numberOf(service, left).value_or(number) == number;
            if (!isLeft)
                askWindow(u"setCurrentSession"_s, {session.toInt()});
            const auto before = titlesOf(service, path);
            return before ? std::make_unique<KonsoleTab>(service, path, *before, isLeft) : nullptr;
        }
    }
    return {};
}

KonsoleTab::KonsoleTab(QString service, QString path, Titles before, bool isLeft)
    : isLeft(isLeft), m_service(std::move(service)), m_path(std::move(path)), m_before(std::move(before))
{
}

KonsoleTab::~KonsoleTab()
{
    set(m_before);
}

void KonsoleTab::show(const QString &word)
{
    set({word, word, word});
}

void KonsoleTab::set(const Titles &titles) const
{
    // The title comes first: Konsole also takes it for the tab's format, which the next lines set right.
    askKonsole(m_service, m_path, sessionInterface, u"setTitle"_s, {1, titles.shown});
    askKonsole(m_service, m_path, sessionInterface, u"setTabTitleFormat"_s, {0, titles.localFormat});
    askKonsole(m_service, m_path, sessionInterface, u"setTabTitleFormat"_s, {1, titles.remoteFormat});
}
