/*
 * Runs the messaging gateway as a child process and keeps the Telegram pairing that goes with it.
 * startGateway() raises the epoch, and launch() passes through its checks before it starts the
 * child; stopGateway() raises the epoch too. Code that has waited looks at the Generation it took
 * before, and gives way if a newer start or stop has come. The pairing methods store their
 * settings first and restart the gateway afterwards.
 */
#include "Channels/MessagingGatewayService.h"

#include "Channels/GatewayLaunch.h"
#include "Channels/MessagingGatewayPolicy.h"
#include "Channels/TelegramPairingPolicy.h"
#include "Channels/UndeliveredAnswers.h"
#include "Platform/Background.h"
#include "Platform/Children/TetheredProcess.h"
#include "Platform/Facilities/Notifications.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Settings/ChannelSettings.h"

#include <QRandomGenerator>

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

MessagingGatewayService::MessagingGatewayService() = default;

MessagingGatewayService::~MessagingGatewayService() = default;

MessagingGatewayService &MessagingGatewayService::shared()
{
    return Platform::current().shared<MessagingGatewayService>();
}

bool MessagingGatewayService::wantsGateway()
{
    return telegramEnabled();
}

int MessagingGatewayService::port()
{
    // 0 stands for a port that has not been set: it gives 9988, while a stored 9000 stays 9000.
    const int stored = WholeSetting{u"brillhaven.messagingGatewayPort", 0, 0, std::numeric_limits<int>::max()}();
    return stored >= 1 ? stored : 9988;
}

void MessagingGatewayService::allowMessages()
{
    // Set before the start below, as launch() looks at it. The exchange clears the wait, so a
    // second call starts nothing.
    m_hasAutomation = true;
    if (std::exchange(m_waitsForAutomation, false) && wantsGateway())
        startGateway();
}

void MessagingGatewayService::startIfNeeded()
{
    const auto start = [this] {
        // Epoch 0 means that nothing has been started or stopped yet; after that, only another
        // token is a reason to start. If `start` runs twice, the second run finds both marks set,
        // because startGateway() writes them before its first wait.
        if (wantsGateway() && (m_lifecycle.epoch == 0 || telegramBotToken() != m_launchedToken))
            QCoro::connect(startGateway(), this, [this] { startPolling(); });
    };
    // A keyring may be unlocked long after the launch.
    const Secrets *secrets = Platform::current().secrets.get();
    connect(secrets, &Secrets::ready, this, start);
    if (secrets->isReady())
        start();
}

QCoro::Task<> MessagingGatewayService::startGateway()
{
    const std::stop_token life = m_life.token();
    // Starts may overlap. With two under way, the first to end leaves 1, so isBusy stays true
    // until the second brings it to 0.
    ++m_lifecycle.startsInFlight;
    ++m_lifecycle.epoch;
    m_launchedToken = telegramBotToken();
    setIsBusy(true);
    setLastError({});
    setHasDied(false);
    if (wantsGateway())
        co_await launch();
    else
        setStatusLine(u"No channels enabled"_s);
    // `life` is a copy held by this coroutine: the service may be gone after the wait, and no
    // member may be touched before this test.
    if (!life.stop_requested())
        setIsBusy(--m_lifecycle.startsInFlight > 0);
}

QCoro::Task<> MessagingGatewayService::launch()
{
    // Taken after startGateway() has raised the epoch, so it stands for this start and not for the
    // one before.
    const Generation start = generation();
    const GatewayLaunch plan = co_await Background::ResultOf(
        [places = GatewayLaunch::Places::current()] { return GatewayLaunch::find(places); });
    if (start.isOver())
        co_return;
    if (!plan.scriptPath) {
        co_return block(
            u"Gateway script blocked"_s,
            u"Refusing to launch gateway.mjs from a model-writable path. Use the copy that came with Brillhaven."_s);
    }
    if (!plan.nodePath) {
        co_return block(
            u"Node required"_s,
            u"Node.js not found — a pinned node binary is required. See docs/messaging-gateway-node-pin.md."_s);
    }
    // This does not end the launch. The status line is replaced when enter() runs, but the error
    // stays unless a later one takes its place.
    if (!plan.hasModules) {
        setLastError(u"Run: cd gateway && npm install"_s);
        setStatusLine(u"npm install needed"_s);
    }

    // The former child has to go first, as the new one may be given the same port.
    m_process.reset();
    if (!m_hasAutomation) {
        const int automationPort = QUrl(MessagingGatewayPolicy::automationURL.toString()).port();
        // allowMessages() finds this mark and starts the gateway then.
        m_waitsForAutomation = true;
        co_return block(u"Waiting for port %1"_s.arg(automationPort),
                        u"Another program has port %1, which brings the messages to Brillhaven. The gateway starts "
                        "once it is free."_s.arg(automationPort));
    }
    if (co_await isForeign(port())) {
        // A newer start has its own status to show, so this one writes nothing once it is over.
        if (!start.isOver())
            block(u"Port %1 taken"_s.arg(port()), u"Port %1 belongs to another user of this computer."_s.arg(port()));
        co_return;
    }
    if (start.isOver())
        co_return;
    const Platform &platform = Platform::current();
    const auto environment = GatewayLaunch::gatewayProcessEnvironment(port(), platform.clock->now());
    if (!environment.refusal.isEmpty())
        setLastError(environment.refusal);
    const TetheredProcess::Command command{.program = *plan.nodePath,
                                           .arguments = {*plan.scriptPath},
                                           .folder = Paths::parent(*plan.scriptPath),
                                           .environment = environment.variables,
                                           .outputLog = platform.folders.logs + "/messaging-gateway.log"_L1,
                                           .errorLog = platform.folders.logs + "/messaging-gateway.error.log"_L1};
    // Copied out of m_process, which may be gone while the last wait goes on.
    int pid = 0;
    {
        // `started` must be gone before the wait below, or a stop could not end the child.
        const auto started = co_await Background::ResultOf([command] { return TetheredProcess::start(command); });
        if (start.isOver())
            co_return;
        if (!started)
            co_return block(u"Start failed"_s, started.error().sentence);
        m_process = std::make_unique<TetheredProcess>(*started);
        pid = m_process->id();
    }
    // The epoch goes along so that processDidExit() can recognise a child that a newer start is
    // about to replace.
    connect(m_process.get(), &TetheredProcess::exited, this,
            [this, epoch = start.epoch](int status) { processDidExit(epoch, status); });
    m_lifecycle.phase = Phase::Starting;
    co_await waitUntilGatewayHealthy(pid);
}

void MessagingGatewayService::block(const QString &status, const QString &error)
{
    m_lifecycle.phase = Phase::Blocked;
    // Kept with the phase, because refreshStatus() enters Blocked again and enter() then writes
    // the status line anew from m_lifecycle.
    m_lifecycle.blockedStatus = status;
    setLastError(error);
    setStatusLine(status);
}

void MessagingGatewayService::enter(Phase phase)
{
    m_lifecycle.phase = phase;
    setIsOnline(phase == Phase::Online);
    if (isOnline()) { // perhaps a new gateway, after one that had died
        setHasDied(false);
    } else {
        // These came from the answer of a running gateway and would be stale without one.
        setTelegramLive(false);
        setTelegramProblem({});
        setImessageLive(false);
    }
    setStatusLine(m_lifecycle.statusLine(port()));
}

void MessagingGatewayService::processDidExit(qint64 epoch, int status)
{
    // This runs inside a signal of that object, so it may not be deleted at once. release() also
    // empties m_process, by which refreshStatus() and waitUntilGatewayHealthy() see that no child
    // is left.
    m_process.release()->deleteLater();
    // Say the child began at epoch 3 and a start has raised it to 4: if the child ends before
    // launch() has removed it, its exit is no news.
    if (epoch != m_lifecycle.epoch)
        return;
    setLastError(u"Gateway exited (status %1) — see Library/Logs/Brillhaven/messaging-gateway.error.log"_s.arg(status));
    enter(Phase::Exited);
    setHasDied(true);
    Platform::current().notifications->post(
        {.identifier = u"bh-gateway"_s,
         .title = u"Telegram has stopped"_s,
         .body =
             u"Your messages wait until you start it again, in the island or in Settings → Advanced → Channels."_s});
}

void MessagingGatewayService::stopGateway()
{
    // Starts that are waiting see the new epoch and give up. The phase is written directly, since
    // enter() would change published members.
    ++m_lifecycle.epoch;
    m_lifecycle.phase = Phase::Off;
    m_process.reset();
}

QCoro::Task<> MessagingGatewayService::restartGateway()
{
    const std::stop_token life = m_life.token();
    // Two restarts may wait with the same epoch, say 5. The first to go on stops the gateway,
    // which makes it 6, and the second then ends.
    const Generation running = generation();
    // Asks about once a second as long as the gateway is answering a message. A failed request
    // reads as false and ends the wait.
    while (!running.isOver() && isOnline() && (co_await status())["answering"_L1].toBool())
        co_await Platform::current().clock->sleep(1s, life);
    if (running.isOver()) // another restart came first, and has read these settings
        co_return;
    stopGateway();
    co_await Platform::current().clock->sleep(400ms, life);
    // stopGateway() has ended `running` as well, so only the life of the service can be asked
    // here.
    if (!life.stop_requested())
        co_await startGateway();
}

QCoro::Task<> MessagingGatewayService::applyChannelsChanged()
{
    const std::stop_token life = m_life.token();
    if (wantsGateway()) {
        co_await startGateway();
    } else {
        stopGateway();
        // Neither stopGateway() nor enter(Phase::Off) clears this mark.
        setHasDied(false);
        enter(Phase::Off);
    }
    if (!life.stop_requested())
        co_await refreshStatus();
}

void MessagingGatewayService::discardPairingCode()
{
    telegramPairingCode.set({});
    telegramPairingExpiresAt.set(std::nullopt);
    setTelegramPendingPairUserId({});
}

QCoro::Task<> MessagingGatewayService::issueTelegramPairingCode()
{
    telegramPairingCode.set(TelegramPairingPolicy::generateCode(*QRandomGenerator::system()));
    // A code issued at 12:00:00 can be confirmed up to and including 12:05:00.
    telegramPairingExpiresAt.set(Platform::current().clock->now().addSecs(TelegramPairingPolicy::lifetime.count()));
    // Whoever sent the former code must not be confirmed under the new one.
    setTelegramPendingPairUserId({});
    setStatusLine(u"Pairing code ready"_s);
    if (wantsGateway())
        co_await restartGateway();
}

QCoro::Task<> MessagingGatewayService::confirmTelegramPairing()
{
    const auto user = TelegramPairingPolicy::commitConfirmation(telegramPendingPairUserId(), telegramPairingExpiresAt(),
                                                                Platform::current().clock->now());
    if (user) {
        // The allow-list comes first: UndeliveredAnswers::waiting() drops answers to people it
        // does not admit.
        telegramAllowlistRaw.set(TelegramPairingPolicy::allowlistAdding(*user, telegramAllowlistRaw()));
        // The restarted gateway sends it. In Telegram, a private chat has the id of the person.
        UndeliveredAnswers &answers = UndeliveredAnswers::shared();
        const QString id = answers.expect({{"channel"_L1, u"telegram"_s}, {"from"_L1, *user}, {"chatId"_L1, *user}});
        // expect() has stored a provisional text under this id; keep() replaces it and makes the
        // answer ready to be sent.
        answers.keep(id, u"Confirmed. You can ask Brillhaven now."_s);
    }
    // Only after the check above, which reads the expiry and the pending user. A refused attempt
    // uses up the code too.
    discardPairingCode();
    if (user)
        co_await restartGateway();
    else
        setLastError(u"Pairing code expired. Generate a new one on this computer."_s);
}

QCoro::Task<> MessagingGatewayService::rejectTelegramPairing()
{
    discardPairingCode();
    if (wantsGateway())
        co_await restartGateway();
}

#include "moc_MessagingGatewayService.cpp"
