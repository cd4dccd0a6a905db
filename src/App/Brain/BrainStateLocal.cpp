/*
 * Finds the local models and starts or stops the server that runs them. A scan asks the disk and
 * the server side by side, publishes both lists and has LocalStackService work out its
 * recommendation, which a launch then uses. Results are read back from that service's
 * lastAction(), and a launch or a stop ends with a probe, so that the shown health follows the
 * server.
 */
#include "App/Brain/BrainState.h"

#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Settings/BrainSettings.h"
#include "System/LocalStackService.h"
#include "Voice/Brains/ChatCompletionsClient.h"

using LocalModelDiskScanner::Model;
using namespace Qt::StringLiterals;

// With 3 and 2 the line reads "Local models: 3 on disk · 2 on server", or "Models: …" if the
// server's address is on another machine. A count of zero is left out.
static QString scanSummary(qsizetype onDisk, qsizetype onServer)
{
    QStringList counts;
    if (onDisk > 0)
        counts << u"%1 on disk"_s.arg(onDisk);
    if (onServer > 0)
        counts << u"%1 on server"_s.arg(onServer);
    if (counts.isEmpty())
        return u"No local models found on disk or server"_s;
    const bool isServerHere = BrillhavenSettings::isOwnMachine(BrillhavenSettings::llmLocalBaseURL());
    return (isServerHere ? u"Local models: "_s : u"Models: "_s) + counts.join(u" · ");
}

QCoro::Task<> BrainState::refreshLocalModelList()
{
    const std::stop_token stop = m_localScan.renew();
    setLlmModelsLoading(true);
    // Started before the disk is scanned and awaited after it, so that the two waits overlap.
    auto listing = ChatCompletionsClient::listLocalModels(stop);
    const QList<Model> onDisk = co_await Background::ResultOf(
        [home = Platform::current().folders.home] { return LocalModelDiskScanner::scan(home); });
    const QStringList onServer = co_await listing;
    // A stopped scan leaves the loading flag set, because the newer scan that replaced it still
    // needs it and clears it itself.
    if (stop.stop_requested())
        co_return;
    setLlmDiskModels(onDisk);
    setLlmDiscoveredModels(onServer);
    setLlmModelsLoading(false);

    LocalStackService::shared().recomputeRecommendation(BrillhavenSettings::llmLocalModel(), onDisk);
    co_await LocalStackService::shared().refreshAll();
    if (stop.stop_requested())
        co_return;
    showStatus(scanSummary(onDisk.size(), onServer.size()));
    noteActivity(u"Local model scan"_s, u"disk=%1 server=%2"_s.arg(onDisk.size()).arg(onServer.size()));
}

void BrainState::scanLocalModels()
{
    QCoro::connect(refreshLocalModelList(), this, [this, stop = m_life.token()] {
        if (!stop.stop_requested())
            probeBrain();
    });
}

QCoro::Task<> BrainState::launchLocal(Launch launch)
{
    if (isLaunchingLocal())
        co_return;
    // Two tokens, since they answer different questions: life tells whether the object still
    // exists, stop whether this launch was called off.
    const std::stop_token life = m_life.token();
    const std::stop_token stop = m_localLaunch.renew();
    setIsLaunchingLocal(true);
    if (launch == Launch::Server && llmDiskModels().isEmpty())
        co_await refreshLocalModelList();
    // stopLocalLLMServer() may have been called during the scan, and then nothing is launched any
    // more.
    if (!life.stop_requested() && !stop.stop_requested())
        co_await (launch == Launch::Server ? launchLocalLLMServer() : launchLocalStack());
    // Asks life alone. If a launch that was called off left the flag set, every later one would
    // return at the top.
    if (!life.stop_requested())
        setIsLaunchingLocal(false);
}

QCoro::Task<> BrainState::launchLocalLLMServer()
{
    showStatus(u"Starting local LLM…"_s);
    return reportLaunch(LocalStackService::shared().launchRecommended(), u"LLM server"_s);
}

QCoro::Task<> BrainState::launchLocalStack()
{
    showStatus(u"Starting local stack…"_s);
    return reportLaunch(LocalStackService::shared().launchFullStack(), u"Local stack"_s);
}

// Both parameters are taken by value, since the coroutine outlives the call that passes them.
QCoro::Task<> BrainState::reportLaunch(QCoro::Task<> launch, QString title)
{
    const std::stop_token stop = m_life.token();
    co_await launch;
    if (stop.stop_requested())
        co_return;
    setLlmModelSlug(modelOfChosenProvider());
    // Shown before the probe, which may take a while. The activity entry waits for the probe and
    // reads lastAction() anew.
    showStatus(LocalStackService::shared().lastAction());
    co_await probeBrain();
    if (!stop.stop_requested())
        noteActivity(title, LocalStackService::shared().lastAction());
}

void BrainState::stopLocalLLMServer()
{
    // Calls off a launch that is still scanning, which would otherwise start a server after this
    // stop.
    m_localLaunch.stop();
    LocalStackService::shared().stopLLMServer();
    showStatus(LocalStackService::shared().lastAction());
    probeBrain();
}

void BrainState::followLocalServer()
{
    connect(&LocalStackService::shared(), &LocalStackService::serverEnded, this, [this] {
        if (!isLaunchingLocal()) // a launch reports by itself
            showStatus(LocalStackService::shared().lastAction());
        if (BrillhavenSettings::llmProvider() == BrillhavenSettings::LLMProvider::Local)
            probeBrain();
    });
}
