#include "App/StatusMenu/GatewayMenu.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Island/IslandState.h"
#include "App/Island/SettingsUIState.h"
#include "Channels/MessagingGatewayService.h"
#include "Platform/Platform.h"
#include "Settings/ChannelSettings.h"

using namespace Qt::StringLiterals;

static QString headlineOf(const MessagingGatewayService &gateway)
{
    if (gateway.isOnline())
        return u"Messaging gateway online · :%1"_s.arg(MessagingGatewayService::port());
    if (MessagingGatewayService::wantsGateway())
        return u"Gateway enabled but offline · :%1"_s.arg(MessagingGatewayService::port());
    return u"Gateway off — enable Telegram in Settings → Advanced → Channels"_s;
}

static QString channelState(bool isEnabled, bool isLive, const QString &whenLive)
{
    if (!isEnabled)
        return u"off"_s;
    return isLive ? whenLive : u"starting / not live"_s;
}

GatewayMenu::GatewayMenu(AppState &app) : m_app(app), m_gateway(MessagingGatewayService::shared()) {}

TrayMenu GatewayMenu::items()
{
    const QString status = GatewayDoctorPolicy::menuStatusTitle(MessagingGatewayService::wantsGateway(),
                                                                m_gateway.isOnline(), m_gateway.statusLine());
    return {{status, [this] { showGatewayStatus(); }},
            {u"Gateway Doctor…"_s, [this] { runGatewayDoctor(); }},
            {u"Open Channels Settings…"_s, [this] { openChannelsSettings(); }}};
}

void GatewayMenu::refreshStatus()
{
    QCoro::connect(m_gateway.refreshStatus(), this, [this] { Q_EMIT itemsChanged(); });
}

void GatewayMenu::showGatewayStatus()
{
    QCoro::connect(m_gateway.refreshStatus(), this, [this] { presentStatus(); });
}

void GatewayMenu::runGatewayDoctor()
{
    QCoro::connect(m_gateway.runDoctor(), this,
                   [this](const GatewayDoctorPolicy::Report &report) { presentReport(report); });
}

void GatewayMenu::openChannelsSettings()
{
    m_app.island()->openSettings();
    SettingsUIState::shared().selectTab(u"channels"_s);
    m_app.island()->open(IslandState::Opening::FromAfar);
    m_app.activity()->setStatusMessage(u"Channels — Telegram"_s);
}

void GatewayMenu::presentStatus()
{
    using namespace BrillhavenSettings;
    const QString headline = headlineOf(m_gateway);
    announce(u"Gateway status"_s, headline);

    QStringList lines{
        headline,
        "Telegram: "_L1 + channelState(telegramEnabled(), m_gateway.telegramLive(), u"long-poll live"_s),
    };
    if (!m_gateway.lastError().isEmpty())
        lines << "Error: "_L1 + m_gateway.lastError();
    present(u"Messaging gateway"_s, lines, m_gateway.isOnline() ? Alert::Informational : Alert::Warning);
}

void GatewayMenu::presentReport(const GatewayDoctorPolicy::Report &report)
{
    announce(u"Gateway Doctor"_s, report.summary);
    m_app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::System, GatewayDoctorPolicy::chatBody(report));
    m_app.island()->open(IslandState::Opening::Result, IslandPane::Chat);

    QStringList lines;
    for (const GatewayDoctorPolicy::Check &check : report.checks)
        lines << u"%1 %2: %3"_s.arg(check.mark(), check.title, check.detail);
    if (report.overallOK)
        present(u"Gateway Doctor — healthy"_s, lines, Alert::Informational);
    else
        present(u"Gateway Doctor — issues"_s, lines, Alert::Warning);
}

void GatewayMenu::announce(const QString &title, const QString &line)
{
    Q_EMIT itemsChanged();
    m_app.activity()->setStatusMessage(line);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, title, line);
}

void GatewayMenu::present(const QString &title, const QStringList &lines, Alert::Style style)
{
    enum Button { OK, OpenChannels, Restart };
    Alert alert{title, lines.join(u'\n'), {u"OK"_s, u"Open Channels"_s}, style};
    if (MessagingGatewayService::wantsGateway() && !m_gateway.isOnline())
        alert.buttons << u"Restart Gateway"_s;
    QCoro::connect(Platform::current().alerts->ask(alert), this, [this](std::optional<int> chosen) {
        if (chosen == OpenChannels)
            openChannelsSettings();
        else if (chosen == Restart)
            restartGateway();
    });
}

void GatewayMenu::restartGateway()
{
    QCoro::connect(m_gateway.restartGateway(), this, [this] { Q_EMIT itemsChanged(); });
}

#include "moc_GatewayMenu.cpp"
