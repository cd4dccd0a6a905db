/*
 * Shows the messaging gateway and edits the token and allowlist of Telegram. Typed text waits in
 * two optional drafts until a save, the Telegram switch, a new pairing code, the logout or the end
 * of the page writes it to the settings. Polling runs from the constructor to the destructor. The
 * getters work out their values at each read from gateway, settings and drafts, so a change signal
 * is enough to bring a view up to date.
 */
#include "App/Settings/Advanced/ChannelsPage.h"

#include "App/Automation/AutomationServer.h"
#include "Channels/ChannelAllowlists.h"
#include "Channels/MessagingGatewayService.h"
#include "Channels/TelegramPairingPolicy.h"
#include "Platform/Facilities/Logout.h"
#include "Platform/Platform.h"
#include "Settings/ChannelSettings.h"
#include "Voice/Credentials/KeyFile.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

static qint64 millisecondsLeftOfCode()
{
    // Never negative: a code that ran out 3 s ago gives 0 instead of -3000, so 0 means expired.
    return std::max<qint64>(0, Platform::current().clock->now().msecsTo(telegramPairingExpiresAt()));
}

ChannelsPage::ChannelsPage(AppState &app) : SettingsPage(app), m_gateway(MessagingGatewayService::shared())
{
    using Gateway = MessagingGatewayService;
    // Each poll writes the status line, so the countdown of the pairing code moves too.
    follow(&m_gateway, &Gateway::statusLineChanged, &Gateway::lastErrorChanged, &Gateway::isBusyChanged,
           &Gateway::telegramProblemChanged, &Gateway::telegramPendingPairUserIdChanged);
    // The stored token can be read once the secrets are ready, so the token field and the status
    // must then be read again.
    follow(Platform::current().secrets.get(), &Secrets::ready);
    connect(&Logout::shared(), &Logout::announced, this, &ChannelsPage::persistChannelDrafts);
    m_gateway.startPolling();
    QCoro::connect(m_gateway.refreshStatus(), this, [this] {
        // Asked after the refresh, because an earlier isOnline() could be out of date and start a
        // gateway that already runs.
        if (Gateway::wantsGateway() && !m_gateway.isOnline())
            m_gateway.startGateway();
    });
}

ChannelsPage::~ChannelsPage()
{
    if (persistChannelDrafts() && MessagingGatewayService::wantsGateway())
        restart(); // else the gateway runs on with the former token
    m_gateway.stopPolling();
}

bool ChannelsPage::isOnline() const
{
    return m_gateway.isOnline();
}

QString ChannelsPage::statusLine() const
{
    return m_gateway.statusLine();
}

bool ChannelsPage::isBusy() const
{
    return m_gateway.isBusy();
}

bool ChannelsPage::canRestart() const
{
    return !isBusy() && MessagingGatewayService::wantsGateway();
}

QString ChannelsPage::caption() const
{
    return u"Node process · health :%1 · brain :%2"_s.arg(MessagingGatewayService::port())
        .arg(AutomationServer::wellKnownPort);
}

QString ChannelsPage::lastError() const
{
    return m_gateway.lastError();
}

bool ChannelsPage::isTelegramOn() const
{
    return telegramEnabled();
}

bool ChannelsPage::isTelegramLive() const
{
    return m_gateway.telegramLive();
}

QString ChannelsPage::telegramStatus() const
{
    if (isTelegramLive())
        return u"Long-poll live"_s;
    if (!isTelegramOn())
        return u"Off"_s;
    // As long as the secrets aren't ready, an empty token proves nothing and isn't reported as
    // missing.
    const bool lacksToken = Platform::current().secrets->isReady() && telegramBotToken().isEmpty();
    // The first cause that holds is shown: the missing token, then the * in the list, then what
    // the gateway reports. With none of them, Telegram counts as starting.
    const QString problem = lacksToken ? u"it has no token yet"_s
        : refusesTelegramList()        ? u"the list has a *"_s
                                       : m_gateway.telegramProblem();
    return problem.isEmpty() ? u"Starting…"_s : "Not live: "_L1 + problem;
}

QString ChannelsPage::telegramTokenDraft() const
{
    // A draft wins even if it is empty, so a cleared field stays cleared instead of showing the
    // stored token again.
    return m_telegramToken.value_or(telegramBotToken());
}

QString ChannelsPage::telegramAllowDraft() const
{
    return m_telegramAllowlist.value_or(telegramAllowlistRaw());
}

bool ChannelsPage::refusesTelegramList() const
{
    // Looks at the draft, so the warning appears while the user types. An entry has to be exactly
    // * to count.
    return AllowlistTokens::split(telegramAllowDraft()).contains("*"_L1);
}

QString ChannelsPage::namesInTelegramList() const
{
    QStringList names = AllowlistTokens::split(telegramAllowDraft());
    // Each entry is parsed on its own, so a name is found even among entries that are valid.
    names.removeIf([](const QString &each) {
        return TelegramChannelPolicy::isPairingMode(each) || !TelegramChannelPolicy::parseAllowlist(each).isEmpty();
    });
    return names.join(", "_L1);
}

bool ChannelsPage::isTelegramListEmpty() const
{
    return telegramAllowDraft().trimmed().isEmpty();
}

QString ChannelsPage::pairingCode() const
{
    return millisecondsLeftOfCode() > 0 ? TelegramPairingPolicy::displayCode(telegramPairingCode()) : QString();
}

QString ChannelsPage::pairingNote() const
{
    // Whole seconds, rounded down: 59900 ms show as 59s, and during the last second the code is
    // still there with 0s.
    return u"Send this code to the bot, then confirm that Telegram user here. It expires in %1s."_s.arg(
        millisecondsLeftOfCode() / 1000);
}

QString ChannelsPage::pendingUserId() const
{
    return m_gateway.telegramPendingPairUserId();
}

void ChannelsPage::editTelegramToken(const QString &text)
{
    m_telegramToken = text;
    Q_EMIT changed();
}

void ChannelsPage::editTelegramAllowlist(const QString &text)
{
    m_telegramAllowlist = text;
    Q_EMIT changed();
}

bool ChannelsPage::persistChannelDrafts()
{
    // Settings are compared, not drafts: text that was typed but equals the stored one is no
    // change, and closing the page then restarts nothing.
    const auto stored = [] { return std::pair(telegramBotToken(), telegramAllowlistRaw()); };
    const auto before = stored();
    if (m_telegramToken)
        telegramBotToken.set(KeyFile::pasted(*m_telegramToken));
    // Without a draft this writes the stored list back as it was.
    telegramAllowlistRaw.set(telegramAllowDraft());
    return stored() != before;
}

void ChannelsPage::saveAndRestartGateway()
{
    persistChannelDrafts();
    restart();
}

void ChannelsPage::switchTelegram(bool isOn)
{
    // Saved first, so the typed token and list are already in the settings when the gateway hears
    // of the switch.
    persistChannelDrafts();
    telegramEnabled.set(isOn);
    m_gateway.applyChannelsChanged();
}

void ChannelsPage::refresh()
{
    m_gateway.refreshStatus();
}

void ChannelsPage::restart()
{
    m_gateway.restartGateway();
}

void ChannelsPage::issuePairingCode()
{
    persistChannelDrafts();
    m_gateway.issueTelegramPairingCode();
}

void ChannelsPage::confirmPairing()
{
    // A list that differs afterwards is the sign of a completed pairing. If it stays the same, the
    // draft is kept.
    const QString before = telegramAllowlistRaw();
    m_gateway.confirmTelegramPairing();
    // The list now has the paired user, so what was typed is dropped before a save can undo the pairing.
    if (telegramAllowlistRaw() != before)
        m_telegramAllowlist.reset();
    Q_EMIT changed();
}

void ChannelsPage::rejectPairing()
{
    m_gateway.rejectTelegramPairing();
}

#include "moc_ChannelsPage.cpp"
