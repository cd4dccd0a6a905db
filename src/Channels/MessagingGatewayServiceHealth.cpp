/*
 * Finds out over HTTP how the gateway is doing and turns that into the published state.
 * refreshStatus() probes its health and picks the phase, then loadStatusDetails() fills in what
 * the gateway says of its channels; poll() repeats this, and waitUntilGatewayHealthy() does much
 * the same right after a start. Results that arrive after a newer start or stop are dropped by
 * means of Generation. runDoctor() refreshes first and then builds its report from the members and
 * a new search for the script and Node.
 */
#include "Channels/MessagingGatewayService.h"

#include "Channels/GatewayLaunch.h"
#include "Channels/MessagingGatewayPolicy.h"
#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Network/Http.h"
#include "Platform/Network/LoopbackPort.h"
#include "Platform/Platform.h"
#include "Settings/ChannelSettings.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

QCoro::Task<bool> MessagingGatewayService::isForeign(int port)
{
    // The lookup runs in the background, so that the main thread does not wait for it.
    co_return co_await Background::ResultOf(
        [port] { return LoopbackPort::listener(quint16(port)) == LoopbackPort::Listener::Stranger; });
}

/// False if another user's process listens there: its status could name a stranger for the pairing.
QCoro::Task<bool> MessagingGatewayService::probeURL(QUrl url, std::stop_token stop)
{
    // Tested from left to right: a closed port spares the lookup of its owner, and nothing is sent
    // to a stranger.
    if (!url.isValid() || LoopbackPort::isClosed(quint16(url.port())) || co_await isForeign(url.port()))
        co_return false;
    const Http::Request request{.url = url, .limit = 1500ms, .limitInAll = 1500ms};
    co_return bool(co_await Http::send(request, stop));
}

// Probes up to 40 times with pauses of 150 ms, so a port that stays closed is given up after about
// 6 s. If each request runs into its limit of 1.5 s, it takes about 66 s.
QCoro::Task<> MessagingGatewayService::waitUntilGatewayHealthy(int pid)
{
    const Generation start = generation();
    for (int probes = 0; probes < 40; ++probes) {
        const bool isHealthy = co_await probeURL(MessagingGatewayPolicy::healthURL(port()), start.life);
        if (start.isOver())
            co_return;
        if (isHealthy) {
            enter(Phase::Online);
            co_await loadStatusDetails();
            // After this wait only the local pid is used, so `start` need not be asked again.
            co_return log(u"[MessagingGateway] started pid=%1"_s.arg(pid));
        }
        co_await Platform::current().clock->sleep(150ms, start.life);
        if (start.isOver())
            co_return;
    }
    // The child may have exited during the probes, or a poll may have found it healthy; the state
    // is then already right. Otherwise enter() publishes the phase, which launch() had only
    // stored.
    if (m_process && m_lifecycle.phase == Phase::Starting) {
        setLastError(
            u"Gateway started but /health did not respond — see Library/Logs/Brillhaven/messaging-gateway.error.log"_s);
        enter(Phase::Starting);
    }
}

QCoro::Task<> MessagingGatewayService::refreshStatus()
{
    const Generation asked = generation();
    const bool isHealthy = co_await probeURL(MessagingGatewayPolicy::healthURL(port()), asked.life);
    if (asked.isOver())
        co_return;
    // A gateway that answers counts as online even if no channel is on. Blocked and Exited are
    // entered again as they are, since Starting or Offline would hide the reason. In the last
    // case, a child that was online and no longer answers goes back to Starting as long as
    // m_process holds it.
    if (isHealthy) {
        enter(Phase::Online);
        co_await loadStatusDetails();
    } else if (!wantsGateway()) {
        enter(Phase::Off);
    } else if (m_lifecycle.phase == Phase::Blocked || m_lifecycle.phase == Phase::Exited) {
        enter(m_lifecycle.phase);
    } else {
        enter(m_process ? Phase::Starting : Phase::Offline);
    }
}

/// What the gateway says of itself.
QCoro::Task<QJsonValue> MessagingGatewayService::status()
{
    const Http::Request request{.url = MessagingGatewayPolicy::statusURL(port()), .limit = 2s, .limitInAll = 2s};
    const auto answer = co_await Http::send(request, m_life.token());
    // Without a 200 the value is null. restartGateway() then reads "answering" as false and does
    // not wait, and loadStatusDetails() changes nothing.
    co_return answer && answer->status == 200 ? Json::parse(answer->body) : QJsonValue();
}

QCoro::Task<> MessagingGatewayService::loadStatusDetails()
{
    const Generation asked = generation();
    const QJsonValue status = co_await this->status();
    // The epoch alone is not enough: a child that exits leaves it unchanged, but isOnline becomes
    // false.
    if (asked.isOver() || !isOnline() || !status.isObject())
        co_return;
    // A part that is missing leaves its members as they were, while a missing key inside a part
    // reads as false or empty. So {"telegram": {}} clears the pending user.
    if (const QJsonValue telegram = status["telegram"_L1]; telegram.isObject()) {
        setTelegramLive(telegram["live"_L1].toBool());
        setTelegramProblem(telegram["problem"_L1].toString());
        setTelegramPendingPairUserId(telegram["pendingPairUserId"_L1].toString());
    }
    if (const QJsonValue imessage = status["imessage"_L1]; imessage.isObject())
        setImessageLive(imessage["live"_L1].toBool());
    if (const QJsonValue brain = status["brillhaven"_L1]; brain.isObject())
        setAutomationOK(brain["ok"_L1].toBool());
    // Built anew from the phase, so the marks of earlier polls do not pile up.
    setStatusLine(m_lifecycle.statusLine(port()) + channelMarks());
}

QString MessagingGatewayService::channelMarks() const
{
    QString marks;
    if (telegramEnabled())
        marks += telegramLive() ? u" · TG✓"_s : u" · TG…"_s;
    return marks;
}

void MessagingGatewayService::startPolling()
{
    // The task is not awaited: it goes on by itself until its token is stopped.
    poll(m_pollTask.renew());
}

QCoro::Task<> MessagingGatewayService::poll(std::stop_token stop)
{
    while (!stop.stop_requested()) {
        co_await refreshStatus();
        // The pause begins when the refresh has ended, so the refreshes of one loop do not
        // overlap. If one takes 1 s, the next begins 5 s after it began.
        if (!stop.stop_requested())
            co_await Platform::current().clock->sleep(4s, stop);
    }
}

QCoro::Task<GatewayDoctorPolicy::Report> MessagingGatewayService::runDoctor()
{
    const std::stop_token life = m_life.token();
    const auto places = GatewayLaunch::Places::current();
    // report() reads the members that this brings up to date, so it has to come before.
    co_await refreshStatus();
    const GatewayLaunch found = co_await Background::ResultOf([places] { return GatewayLaunch::find(places); });
    // Only the end of the service cancels the doctor. A restart in between does not, as what was
    // found on the disk still holds.
    if (life.stop_requested())
        co_return {};
    const bool isReachable =
        co_await probeURL(QUrl(MessagingGatewayPolicy::automationURL.toString() + "/v1/health"_L1), life);
    if (life.stop_requested())
        co_return {};
    // The direct probe replaces what the gateway last said about the automation API.
    setAutomationOK(isReachable);
    co_return report(found);
}

GatewayDoctorPolicy::Report MessagingGatewayService::report(const GatewayLaunch &found) const
{
    using GatewayDoctorPolicy::Check;
    const QString scriptProblem = found.refusedScriptPath
        ? u"Refusing %1 — others could change it"_s.arg(*found.refusedScriptPath)
        : u"Missing gateway.mjs among Brillhaven's files"_s;
    QString telegramDetail = u"Live"_s;
    if (!telegramLive() && telegramProblem().isEmpty())
        telegramDetail = u"Enabled but not live — check token / allowlist / network"_s;
    else if (!telegramLive())
        telegramDetail = u"Not live — "_s + telegramProblem();
    const Check telegram{u"telegram"_s, u"Telegram (long-poll)"_s, telegramLive(), telegramDetail};
    // Telegram passes its own check when it is off, but wantsGateway() is then false too, so the
    // first check fails and overallOK with it.
    QList<Check> checks{
        {u"enabled"_s, u"Gateway process"_s, wantsGateway(),
         wantsGateway() ? u"Enabled"_s : u"Disabled — enable Telegram"_s},
        {u"node"_s, u"Node.js"_s, found.nodePath.has_value(),
         found.nodePath.value_or(
             u"Node not found — a pinned node binary is required. See docs/messaging-gateway-node-pin.md."_s)},
        {u"script"_s, u"gateway.mjs"_s, found.scriptPath.has_value(), found.scriptPath.value_or(scriptProblem)},
        {u"health"_s, u"Gateway /health"_s, isOnline(),
         (isOnline() ? u"Responding on :%1"_s : u"Not responding on :%1"_s).arg(port())},
        GatewayDoctorPolicy::automationCheck(automationOK()),
        telegramEnabled() ? telegram : Check{telegram.id, u"Telegram"_s, true, u"Off"_s},
    };
    // An error kept since the last start makes overallOK false even while the gateway is online.
    if (!lastError().isEmpty())
        checks << Check{u"error"_s, u"Last error"_s, false, lastError()};

    QString summary = u"Gateway off"_s;
    if (wantsGateway() && isOnline())
        summary = u"Gateway healthy · :%1"_s.arg(port()) + channelMarks();
    else if (wantsGateway())
        summary = u"Gateway offline · :%1"_s.arg(port());
    return {.checks = checks, .overallOK = std::ranges::all_of(checks, &Check::ok), .summary = summary};
}
