#include "Sessions/AgentWorkspacePolicy.h"

#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/SessionOrder.h"

using namespace Qt::StringLiterals;

namespace {

constexpr QStringView workspaceSwitchPhrases[] = {u"set it as the working directory",
                                                  u"set as the working directory",
                                                  u"set the working directory",
                                                  u"switch workspace",
                                                  u"switch the workspace",
                                                  u"change workspace",
                                                  u"change the working directory",
                                                  u"change cwd",
                                                  u"make this the working directory",
                                                  u"make it the working directory",
                                                  u"use this as the workspace",
                                                  u"set workspace to",
                                                  u"working directory to",
                                                  u"open the project folder",
                                                  u"open project folder",
                                                  u"set cwd"};
constexpr QStringView openFolderPhrases[] = {
    u"open the folder",   u"open this folder",   u"open that folder", u"open folder",   u"open the project",
    u"open this project", u"open that project",  u"open project",     u"open the repo", u"open this repo",
    u"open directory",    u"open the directory", u"folder in",        u"project in",    u"repo in"};
constexpr QStringView workWords[] = {u"fix",    u"implement",    u"refactor", u"build ", u"add ",
                                     u"write ", u"test ",        u"review",   u"debug",  u"ship",
                                     u"commit", u"pull request", u"pr "};
constexpr QStringView newWindowPhrases[] = {u"new terminal", u"new session", u"fresh session", u"new window",
                                            u"open a new"};
constexpr QStringView executePhrases[] = {u"execute",
                                          u"implement",
                                          u"do it",
                                          u"do that",
                                          u"do this",
                                          u"do all",
                                          u"go ahead",
                                          u"ship it",
                                          u"carry it out",
                                          u"get it done",
                                          u"your recommendation",
                                          u"your recommendations",
                                          u"your suggestion",
                                          u"your suggestions",
                                          u"the recommendation",
                                          u"the plan",
                                          u"that plan",
                                          u"your plan",
                                          u"continue the",
                                          u"in this session",
                                          u"in that session",
                                          u"in the session",
                                          u"paste into",
                                          u"send to cursor",
                                          u"send to claude",
                                          u"send to vaviru",
                                          u"send to grok"};

} // namespace

bool AgentWorkspacePolicy::isWeakWorkspace(const QString &path, const QString &home)
{
    const QString folder = Paths::standardized(path.trimmed(), home);
    return ProjectFolders::isGenericHomeCwd(folder, home)
        || (Paths::parent(folder) == home
            && Text::isAmong(Paths::lastComponent(folder),
                             {u"Desktop", u"Documents", u"Downloads", u"Movies", u"Videos", u"Music", u"Pictures"}));
}

bool AgentWorkspacePolicy::needsFreshCLI(const QString &sessionCwd, const std::optional<QString> &desiredCwd,
                                         const QString &home)
{
    const QString wanted = Paths::standardized(desiredCwd.value_or(QString()), home);
    return isWeakWorkspace(sessionCwd, home) || (!wanted.isEmpty() && wanted != Paths::standardized(sessionCwd, home));
}

std::optional<AgentSession> AgentWorkspacePolicy::preferLiveSession(const std::optional<QString> &cwd,
                                                                    LiveAgentKind kind, QList<AgentSession> sessions,
                                                                    const QString &home)
{
    sessions.removeIf([kind](const AgentSession &card) {
        const bool fits = kind == LiveAgentKind::Other || LiveAgentKinds::fromSource(card.source) == kind;
        return !fits || !(card.cliPid || card.isBusy());
    });
    if (sessions.isEmpty())
        return std::nullopt;

    const QString wanted = Paths::standardized(cwd.value_or(QString()), home);
    const QString leaf = Paths::lastComponent(wanted).toLower();
    const auto distance = [&](const AgentSession &card) {
        if (wanted.isEmpty() || Paths::standardized(card.cwd, home) == wanted)
            return 0;
        return card.projectName.toLower() == leaf || Paths::lastComponent(card.cwd).toLower() == leaf ? 1 : 2;
    };
    return *std::ranges::min_element(sessions, {}, distance);
}

bool AgentWorkspacePolicy::looksLikeWorkspaceSwitchRequest(const QString &text)
{
    return Text::containsAny(text.toLower(), workspaceSwitchPhrases);
}

bool AgentWorkspacePolicy::looksLikeOpenFolderInAgentOnly(const QString &text)
{
    const QString lower = text.toLower();
    const bool namesAgent = LiveAgentKinds::mentionedIn(lower) || Text::containsAny(lower, {u"terminal", u"session"});
    const bool opensFolder = Text::containsAny(lower, openFolderPhrases)
        || (lower.contains("open "_L1) && Text::containsAny(lower, {u"folder", u"project", u"directory"}));
    return namesAgent && opensFolder && !Text::containsAny(lower, workWords);
}

bool AgentWorkspacePolicy::looksLikeExecuteHandoff(const QString &text)
{
    const QString lower = text.toLower();
    return !looksLikeOpenFolderInAgentOnly(lower) && !Text::containsAny(lower, newWindowPhrases)
        && Text::containsAny(lower, executePhrases);
}

std::optional<QString> AgentWorkspacePolicy::inferCwd(const QString &task, QList<AgentSession> sessions)
{
    // A cloud agent has a web address in the place of its folder.
    sessions.removeIf([](const AgentSession &card) {
        return card.isSubagent() || card.isPersonaCard() || card.cwd.isEmpty() || card.source == "cursor-cloud"_L1;
    });
    if (sessions.isEmpty())
        return std::nullopt;

    const QString wanted = task.toLower();
    QList<AgentSession> agents;
    for (const AgentSession &card : std::as_const(sessions)) {
        const QString project = card.projectName.toLower();
        const QString leaf = Paths::lastComponent(card.cwd).toLower();
        if ((!Text::isAmong(project, {u"", u"cursor", u"vessa"}) && wanted.contains(project))
            || (Text::isLongerThan(leaf, 2) && wanted.contains(leaf)) || wanted.contains(card.cwd.toLower()))
            return card.cwd;
        if (LiveAgentKinds::fromSource(card.source) != LiveAgentKind::Other)
            agents << card;
    }
    return SessionOrder::newest(agents.isEmpty() ? sessions : agents).cwd;
}
