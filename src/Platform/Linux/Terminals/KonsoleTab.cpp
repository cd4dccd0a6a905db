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

static std::optional<KonsoleTab::Titles> titlesOf(const QString &service, const QString &path)
{
    const QVariant local = askKonsole(service, path, sessionInterface, u"tabTitleFormat"_s, {0});
    const QVariant remote = askKonsole(service, path, sessionInterface, u"tabTitleFormat"_s, {1});
    const QVariant shown = askKonsole(service, path, sessionInterface, u"title"_s, {1});
    if (!local.isValid() || !remote.isValid() || !shown.isValid())
        return {};
    return KonsoleTab::Titles{local.toString(), remote.toString(), shown.toString()};
}

std::unique_ptr<KonsoleTab> KonsoleTab::select(const TerminalSeat &seat)
{
    const QString service = seat.host == TerminalSeat::Host::Konsole ? serviceOf(seat.hostPid) : QString();
    if (service.isEmpty())
        return {};

    static const Expression node(uR"re(<node name="(\d+)")re");
    const QString windows =
        askKonsole(service, u"/Windows"_s, u"org.freedesktop.DBus.Introspectable"_s, u"Introspect"_s).toString();
    for (const QRegularExpressionMatch &found : node->globalMatch(windows)) {
        const auto askWindow = [&](const QString &method, const QVariantList &arguments) {
            return askKonsole(service, "/Windows/"_L1 + found.captured(1), u"org.kde.konsole.Window"_s, method,
                              arguments);
        };
        for (const QString &session : askWindow(u"sessionList"_s, {}).toStringList()) {
            const QString path = "/Sessions/"_L1 + session;
            if (askKonsole(service, path, sessionInterface, u"processId"_s).toInt() != seat.leader)
                continue;
            askWindow(u"setCurrentSession"_s, {session.toInt()});
            const auto before = titlesOf(service, path);
            return before ? std::make_unique<KonsoleTab>(service, path, *before) : nullptr;
        }
    }
    return {};
}

KonsoleTab::KonsoleTab(QString service, QString path, Titles before)
    : m_service(std::move(service)), m_path(std::move(path)), m_before(std::move(before))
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
    // First: Konsole takes the title for its format too, and would never change it again.
    askKonsole(m_service, m_path, sessionInterface, u"setTitle"_s, {1, titles.shown});
    askKonsole(m_service, m_path, sessionInterface, u"setTabTitleFormat"_s, {0, titles.localFormat});
    askKonsole(m_service, m_path, sessionInterface, u"setTabTitleFormat"_s, {1, titles.remoteFormat});
}
