/*
 * Shows the memory, the model servers and the recommended server of this machine, and passes the
 * start and stop buttons on to `BrainState`. Building the page starts the monitoring of the shared
 * stack and a first refresh; after that, the followed signals of the stack and the brain keep it
 * current. Advice is withheld while the configured address belongs to another machine. The refresh
 * is a coroutine that can outlast the page, so it checks for that before it touches any member
 * again.
 */
#include "App/Settings/Brain/LocalStackPage.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "Settings/BrainSettings.h"
#include "System/LocalStackService.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static LocalStackService &stack()
{
    return LocalStackService::shared();
}

/// None for a model on another machine's server.
static std::optional<Recommendation> recommendationHere()
{
    const bool isHere = BrillhavenSettings::isOwnMachine(BrillhavenSettings::llmLocalBaseURL());
    return isHere ? stack().recommendation() : std::nullopt;
}

LocalStackPage::LocalStackPage(AppState &app) : SettingsPage(app)
{
    using Stack = LocalStackService;
    follow(&stack(), &Stack::freeRAMGBChanged, &Stack::recommendationChanged, &Stack::runtimesChanged,
           &Stack::isBusyChanged, &Stack::lastActionChanged);
    follow(app.brain(), &BrainState::isLaunchingLocalChanged);
    stack().startMonitoring(12s);
    // The returned task is dropped on purpose: a QCoro task starts at once and runs on without its
    // handle. This first refresh doesn't scan for models, even if none are known.
    refreshAndRecommend(WithoutModels::Recommend);
}

QString LocalStackPage::memoryLine() const
{
    // With 9.26 free of 32, this reads "RAM free 9.3 / 32 G".
    return QString::asprintf("RAM free %.1f / %.0f G", stack().freeRAMGB(), stack().totalRAMGB());
}

QString LocalStackPage::memoryNeed() const
{
    const auto advice = recommendationHere();
    return advice ? QString::asprintf("· need ~%.0fG", advice->estimatedRAMGB) : QString();
}

QString LocalStackPage::recommendation() const
{
    const auto advice = recommendationHere();
    return advice ? u"For %1 → %2"_s.arg(advice->modelName, Cases::label(advice->preferred)) : QString();
}

QString LocalStackPage::reason() const
{
    // Without advice, a default `Recommendation` supplies the value, here and in `isMemoryEnough`.
    return recommendationHere().value_or(Recommendation()).reason;
}

bool LocalStackPage::isMemoryEnough() const
{
    return recommendationHere().value_or(Recommendation()).ramOK;
}

int LocalStackPage::runtimeCount() const
{
    return int(stack().runtimes().size());
}

QList<RuntimeRow> LocalStackPage::runtimes() const
{
    QList<RuntimeRow> rows;
    for (const RuntimeStatus &runtime : stack().runtimes())
        rows.append({Cases::label(runtime.kind), runtime.detail, runtime.installed, runtime.online});
    return rows;
}

bool LocalStackPage::isBusy() const
{
    // The stack's own work and a launch run by the brain both count, hence the two followed
    // signals.
    return stack().isBusy() || m_app.brain()->isLaunchingLocal();
}

QString LocalStackPage::lastAction() const
{
    return stack().lastAction();
}

void LocalStackPage::launchLLM()
{
    m_app.brain()->launchLocal(BrainState::Launch::Server);
}

void LocalStackPage::startAll()
{
    m_app.brain()->launchLocal(BrainState::Launch::WholeStack);
}

void LocalStackPage::stop()
{
    m_app.brain()->stopLocalLLMServer();
}

void LocalStackPage::refresh()
{
    refreshAndRecommend(WithoutModels::Scan);
}

QCoro::Task<> LocalStackPage::refreshAndRecommend(WithoutModels withoutModels)
{
    // Taken before the wait, since `m_life` goes with the page. The token is a local of the
    // coroutine and remains usable afterwards.
    const std::stop_token stop = m_life.token();
    co_await stack().refreshAll();
    // The page may have been destroyed during the wait, and `m_app` below is reached through it.
    if (stop.stop_requested())
        co_return;
    BrainState &brain = *m_app.brain();
    // Only `refresh` asks for a scan, and only an empty list leads to one. In the other cases the
    // recommendation is worked out from the models already known, which may be none.
    if (brain.llmDiskModels().isEmpty() && withoutModels == WithoutModels::Scan)
        brain.refreshLocalModelList();
    else
        stack().recomputeRecommendation(BrillhavenSettings::llmLocalModel(), brain.llmDiskModels());
}

#include "moc_LocalStackPage.cpp"
