#include "Agent/Approval/AskBeforeStarting.h"

#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Safety/HostWorkspacePaths.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Stores/SessionIslandStore.h"

using namespace Qt::StringLiterals;

static bool hasSeenAgent(const QString &folder)
{
    return std::ranges::any_of(
        SessionIslandStore::shared().cachedLookupScan(Force::Yes),
        [place = HostWorkspaceTools::realPath(folder)](const AgentSession &card) { return card.cwd == place; });
}

QCoro::Task<std::optional<QString>> AskBeforeStarting::warningOf(LiveAgentKind kind, QString folder)
{
    if (AgentDriver::of(kind).hasOpeningDialog()
        || ProjectFolders::isGenericHomeCwd(folder, Platform::current().folders.home))
        co_return std::nullopt;
    const bool isKnown = co_await Background::ResultOf([folder] { return hasSeenAgent(folder); });
    if (isKnown)
        co_return std::nullopt;
    co_return u"%1 runs what the settings in %2 say, and no agent has worked there lately."_s.arg(
        LiveAgentKinds::displayName(kind), folder);
}
