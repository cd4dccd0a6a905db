/*
 * Launches, replaces and stops model servers. `launchAndWait` picks a model and its runtime, hands
 * over to `launchTracked`, `launchOllama` or the LM Studio application, then refreshes until the
 * runtime answers and saves it as the brain. `m_server` is the server that was started last; a
 * dismissed one leaves that field at once but counts in `m_leavingServers` until it has ended.
 * Stopping `m_serverLaunch` makes a launch give up, so its token is checked after each wait.
 */
#include "System/LocalStackService.h"

#include "Platform/Background.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Platform/Text.h"
#include "Settings/BrainSettings.h"
#include "System/LocalTools.h"
#include "System/ModelServerCommand.h"

#include <QCoroTimer>
#include <QTcpServer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// With the interval below, the pauses add up to 20 × 500 ms = 10 s; the refreshes between them
// come on top.
constexpr int mostServerChecks = 20;
constexpr auto serverCheckInterval = 500ms;
constexpr auto patienceWithEndingServer = 3s;

bool isTaken(int port)
{
    // The temporary server is destroyed at the end of the expression, which frees the port again
    // for the server that is to be started.
    return !QTcpServer().listen(QHostAddress::LocalHost, quint16(port));
}

/// If the port were taken, the new server would end at once, and whatever listens there would be taken for it.
Result<int, ChildProcess::Failure> startIfPortIsFree(const LastingProcess::Command &command, int port)
{
    if (isTaken(port))
        return ChildProcess::Failure{ChildProcess::Failure::NotStarted, u"port %1 is already in use"_s.arg(port)};
    return LastingProcess::start(command);
}

bool openApp(QStringView bundleIdentifier)
{
    return !LocalTools::appPath(bundleIdentifier).isEmpty()
        && Platform::current().applications->launch(bundleIdentifier.toString());
}

QString lastLineOf(const QString &log)
{
    // Without trimming, a log that ends in a line break would yield an empty last line. A log that
    // can't be read yields an empty text, which `reportExit` allows for.
    const QString end = Files::tail(log, 2000).value_or(QString()).trimmed();
    return Text::clippedLine(end.section(u'\n', -1), 120);
}

} // namespace

QCoro::Task<> LocalStackService::launchRecommended()
{
    // The count must go down even if this launch was stopped or replaced by a newer one. Hence the
    // check below asks for the end of the service itself, after which no member may be touched.
    const std::stop_token life = m_life.token();
    countLaunches(+1);
    co_await launchAndWait(m_serverLaunch.renew());
    if (!life.stop_requested())
        countLaunches(-1);
}

QCoro::Task<> LocalStackService::launchAndWait(std::stop_token stop)
{
    using namespace BrillhavenSettings;
    const auto [models, tools] = co_await Background::ResultOf([home = Platform::current().folders.home] {
        return std::pair(LocalModelDiskScanner::scan(home), LocalTools::installPaths());
    });
    if (stop.stop_requested())
        co_return;
    sampleRAM();
    const auto model = LocalModelPolicy::modelToLaunch(llmLocalModel(), models, freeRAMGB());
    if (!model) {
        setLastAction(u"No local model found to serve — Scan disk first"_s);
        co_return;
    }

    // Looked up by path, since `modelToLaunch` may have picked another model than the saved one.
    const Recommendation advice = LocalModelPolicy::recommendation(model->path, models, tools, freeRAMGB());
    // A calculation that is still under way could otherwise replace this recommendation with one
    // for another model.
    m_recommending.stop();
    setRecommendation(advice);
    // This is only a warning, and the launch goes on. An estimate of 7.6 with 5.3 free reads "need
    // ~8G, free 5.3G".
    if (!advice.ramOK)
        setLastAction(QString::asprintf("Low RAM: need ~%.0fG, free %.1fG — close apps or pick a smaller model",
                                        advice.estimatedRAMGB, advice.freeRAMGB));

    const RuntimeKind kind = advice.preferred;
    // Tracked servers are child processes held in `m_server`, so their end is noticed. For the
    // other two, only the probes tell whether they run.
    const bool isTracked = kind != RuntimeKind::Ollama && kind != RuntimeKind::LMStudio;
    bool isRunning = true;
    if (isTracked) {
        isRunning = co_await launchTracked(kind, *model, stop);
    } else if (kind == RuntimeKind::Ollama) {
        co_await launchOllama(stop);
    } else {
        const bool isOpen = co_await Background::ResultOf([] { return openApp(LocalTools::lmStudioApplication); });
        if (!stop.stop_requested())
            setLastAction(isOpen ? u"Opened LM Studio — load the model and start the local server (:1234)"_s
                                 : u"LM Studio not installed"_s);
    }
    const auto isOnline = [&] {
        return std::ranges::any_of(runtimes(),
                                   [kind](const RuntimeStatus &row) { return row.kind == kind && row.online; });
    };
    // Each round waits first, as a new server needs time to open its port. If another refresh is
    // running, `refreshAll` returns at once and `isOnline` sees the rows published last; a later
    // round looks again.
    for (int check = 0; isRunning && check < mostServerChecks && !stop.stop_requested(); ++check) {
        co_await Platform::current().clock->sleep(serverCheckInterval, stop);
        if (!stop.stop_requested())
            co_await refreshAll();
        if (!stop.stop_requested() && isOnline())
            break;
    }
    // A server that was started here and lives is still loading its model. Ollama and LM Studio may never come, so the
    // brain stays as it is until they answer.
    if (stop.stop_requested() || !isRunning || (!isTracked && !isOnline()))
        co_return;
    llmProvider.set(LLMProvider::Local);
    llmLocalBaseURL.set(ports.endpoint(kind));
    // Only a tracked server is known to serve this very model. Ollama and LM Studio were opened
    // without naming one, so the saved choice stays.
    if (isTracked)
        llmLocalModel.set(model->displayName);
}

// Returns true if a server for this model runs or has just been started. Otherwise the reason is
// in `lastAction`, unless the launch was stopped.
QCoro::Task<bool> LocalStackService::launchTracked(RuntimeKind kind, Model model, std::stop_token stop)
{
    const std::stop_token life = m_life.token();
    const int port = ports.of(kind);
    if (m_server && m_server->isRunning() && m_servedModel == model.path) {
        setLastAction(u"%1 is already served → :%2"_s.arg(model.displayName, QString::number(port)));
        co_return true;
    }
    // The command is worked out before the former server is dismissed, so that a missing tool
    // doesn't cost the user a server that works.
    ModelServerCommand server =
        co_await Background::ResultOf(std::bind_front(ModelServerCommand::of, kind, model, port));
    if (stop.stop_requested())
        co_return false;
    if (!server.whenMissing.isEmpty()) {
        setLastAction(server.whenMissing);
        co_return false;
    }

    if (kind != RuntimeKind::MLXLM)
        dismissServer();
    // A former server that is still ending holds its port.
    const QDeadlineTimer patience(patienceWithEndingServer + 1s);
    // The timer repeats, so it can be awaited again and again. Awaiting it keeps the event loop
    // running, without which `ended` would never arrive and `m_leavingServers` would never fall.
    QTimer pause;
    pause.start(50ms);
    while (!stop.stop_requested() && m_leavingServers > 0 && !patience.hasExpired())
        co_await pause;
    if (stop.stop_requested())
        co_return false;

    if (kind == RuntimeKind::LlamaServer) {
        // A server that an earlier run of Brillhaven has started may still run.
        using enum LocalTools::EarlierServer;
        const auto earlier = co_await Background::ResultOf(
            [port, path = model.path] { return LocalTools::endEarlierServer(port, path); });
        if (stop.stop_requested())
            co_return false;
        if (earlier == ServesModel) {
            setLastAction(u"llama-server already online → :%1 · %2"_s.arg(QString::number(port), model.displayName));
            co_return true;
        }
        // The wait is only for a server that was asked to end. One that stays keeps the port, and
        // `startIfPortIsFree` then reports that.
        while (earlier == Ending && !stop.stop_requested() && !patience.hasExpired() && isTaken(port))
            co_await pause;
        if (stop.stop_requested())
            co_return false;
    }

    server.command.logFile = logFile(server.command.logFile);
    const auto started = co_await Background::ResultOf(std::bind_front(startIfPortIsFree, server.command, port));
    // This asks for `life` and not `stop`: if only the launch was stopped, the process may already
    // run and must be taken over below, so that it can be dismissed.
    if (life.stop_requested())
        co_return false;
    if (!started) {
        if (!stop.stop_requested())
            setLastAction(server.name + " failed: "_L1 + started.error().sentence);
        co_return false;
    }

    auto *process = new LastingProcess(*started);
    process->setParent(this);
    connect(process, &LastingProcess::ended, this, [this, process, name = server.name, log = server.command.logFile] {
        process->deleteLater();
        // `dismissServer` clears `m_server` first, and a newer server replaces it. Only a server
        // that ended without being asked to is therefore reported here.
        if (process == m_server)
            reportExit(name, log);
    });
    m_server = process;
    m_servedModel = model.path;
    setLlmServerPID(*started);
    // Must come after `m_server` is set, because `dismissServer` ends whatever that field holds.
    if (stop.stop_requested())
        dismissServer();
    else
        setLastAction(u"Launched %1 pid %2 → :%3 · %4"_s.arg(server.name, QString::number(*started),
                                                             QString::number(port), model.displayName));
    co_return true;
}

QCoro::Task<> LocalStackService::reportExit(QString name, QString log)
{
    // The field is cleared before the first wait, since the ended process object is about to be
    // deleted. `wasLaunching` is also read beforehand, as the launch may be over by the time the
    // log has been read.
    m_server = nullptr;
    setLlmServerPID({});
    const bool wasLaunching = isBusy();
    const std::stop_token stop = m_serverLaunch.token();
    const QString lastLine = co_await Background::ResultOf([log] { return lastLineOf(log); });
    // If the launch was stopped or replaced meanwhile, its newer message must not be overwritten.
    if (stop.stop_requested())
        co_return;
    setLastAction(wasLaunching && !lastLine.isEmpty() ? name + " failed: "_L1 + lastLine
                                                      : name + u" stopped — see "_s + log);
    noteServerEnded();
    m_serverLaunch.stop(); // `launchAndWait` needn't wait any longer
}

// Tries the cheapest way first: a running Ollama is left alone, then the application is opened,
// and only without it "ollama serve" is started. That process isn't kept in `m_server`, so
// `stopLLMServer` doesn't end it.
QCoro::Task<> LocalStackService::launchOllama(std::stop_token stop)
{
    // Ollama's installer makes it a service of the system, so it mostly runs already.
    const bool isOnline = co_await probe(RuntimeKind::Ollama, ports.probeURLs(RuntimeKind::Ollama).last(), stop);
    if (stop.stop_requested())
        co_return;
    // The function captures no `this`, so it can finish in the background even if the service is
    // gone.
    const QString outcome = co_await Background::ResultOf([isOnline,
                                                           port = ports.of(RuntimeKind::Ollama)]() -> QString {
        if (isOnline)
            return u"Ollama already online"_s;
        if (openApp(LocalTools::ollamaApplication))
            return u"Opened Ollama app"_s;
        const QString tool = LocalTools::whichOnPATH(u"ollama"_s);
        if (tool.isEmpty())
            return u"Ollama not installed"_s;
        LastingProcess::Command serve{tool, {u"serve"_s}, logFile(u"ollama.log"_s)};
        // A value that the user has set in the environment takes precedence.
        if (!serve.environment.contains(u"OLLAMA_CONTEXT_LENGTH"_s)) // its default is a quarter of this
            serve.environment.insert(u"OLLAMA_CONTEXT_LENGTH"_s, QString::number(ModelServerCommand::contextLength));
        const auto started = startIfPortIsFree(serve, port);
        return started ? u"Started ollama serve"_s : u"ollama serve failed: "_s + started.error().sentence;
    });
    if (!stop.stop_requested())
        setLastAction(outcome);
}

void LocalStackService::dismissServer()
{
    // Emptying the field first tells the `ended` handler from `launchTracked` that this end was
    // wanted, so it reports no failure.
    LastingProcess *server = std::exchange(m_server, nullptr);
    if (!server)
        return;
    setLlmServerPID({});
    ++m_leavingServers;
    connect(server, &LastingProcess::ended, this, [this] {
        --m_leavingServers;
        noteServerEnded();
    });
    server->terminate();
    // Tied to `server`: if it ends in time, its object is deleted and the kill is dropped.
    Platform::current().clock->after(patienceWithEndingServer, server, [server] { server->kill(); });
}

// Ends the server that was started here. If none runs, it asks the user's llama-servers on the
// default port to end, such as one left from an earlier run.
void LocalStackService::stopLLMServer()
{
    if (m_server && m_server->isRunning()) {
        setLastAction(u"Stopped llama-server"_s);
    } else {
        setLastAction(u"Tried to stop llama-server on :%1"_s.arg(ports.defaultLLMPort));
        const auto terminate = [port = ports.defaultLLMPort] { return LocalTools::terminateLlamaServers(port); };
        Background::run(this, terminate, [this](bool hasAskedAny) {
            // These processes send no `ended` signal to this object, so they get half a second to
            // end before the ports are probed again.
            if (hasAskedAny)
                Platform::current().clock->after(serverCheckInterval, this, [this] { noteServerEnded(); });
        });
    }
    dismissServer();
    refreshAll();
    // A launch under way gives up at its next check. If its process is just being started,
    // `launchTracked` dismisses it afterwards.
    m_serverLaunch.stop();
}
