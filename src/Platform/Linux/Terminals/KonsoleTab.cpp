#include "Platform/Linux/Terminals/KonsoleTab.h"

#include "Platform/Expression.h"
#include "Platform/Linux/BusQuestion.h"

using namespace Qt::StringLiterals;

static QVariant askKonsole(const QString &service, const QString &path, const QString &interface, const QString &method,
                           const QVariantList &arguments = {})
{
    return BusQuestion{service, path, interface, method, arguments}.answer(QDBusConnection::sessionBus());
}

static QString serviceOf(int pid)
{
    for (const QString &name : {u"org.kde.konsole-%1"_s.arg(pid), u"org.kde.konsole"_s}) {
        if (BusQuestion::processOf(name).answer(QDBusConnection::sessionBus()).toInt() == pid)
            return name;
    }
    return {};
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
            return askKonsole(service, "/Windows/"_L1 + found.captured(1), u"org.kde.konsole.Window"_s, method, arguments);
        };
        for (const QString &session : askWindow(u"sessionList"_s, {}).toStringList()) {
            const QVariant leader =
                askKonsole(service, "/Sessions/"_L1 + session, u"org.kde.konsole.Session"_s, u"processId"_s);
            if (leader.toInt() != seat.leader)
                continue;
            askWindow(u"setCurrentSession"_s, {session.toInt()});
            return std::make_unique<KonsoleTab>(service, session);
        }
    }
    return {};
}

KonsoleTab::KonsoleTab(QString service, const QString &session)
    : m_service(std::move(service)),
      m_path("/Sessions/"_L1 + session),
      m_before{ask(u"tabTitleFormat"_s, {0}).toString(), ask(u"tabTitleFormat"_s, {1}).toString(),
               ask(u"title"_s, {1}).toString()}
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
    ask(u"setTabTitleFormat"_s, {0, titles.localFormat});
    ask(u"setTabTitleFormat"_s, {1, titles.remoteFormat});
    ask(u"setTitle"_s, {1, titles.shown});
}

QVariant KonsoleTab::ask(const QString &method, const QVariantList &arguments) const
{
    return askKonsole(m_service, m_path, u"org.kde.konsole.Session"_s, method, arguments);
}
