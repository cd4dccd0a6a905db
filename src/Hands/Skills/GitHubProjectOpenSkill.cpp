/*
 * Turns a request into a GitHub address and opens it in the default browser. `matches` and
 * `execute` both parse the command through the same policy, so they read it alike. Git runs only
 * when a project is named without an address, and then on a background thread, once for each
 * folder. The policy makes the address from the parsed request, the clones and the login, and the
 * receipt tells what the launcher returned.
 */
#include "Hands/Skills/GitHubProjectOpenSkill.h"

#include "Hands/Skills/GitHubProjectOpenPolicy.h"
#include "Platform/Background.h"
#include "Safety/GuardedGit.h"
#include "Settings/ToolSettings.h"
#include "Windows/MacAppLauncher.h"

using namespace Qt::StringLiterals;

static QString gitOriginURL(const QString &folder, const std::stop_token &stop)
{
    // Each failure ends in the same empty string: no guard for the folder, a process that did not
    // finish, or a nonzero exit, as when there is no remote called origin.
    const auto git = GuardedGit::in(folder, QProcessEnvironment::systemEnvironment());
    if (!git)
        return {};
    const auto finished = ChildProcess::runBlocking(git->command({u"remote"_s, u"get-url"_s, u"origin"_s}), stop);
    return finished && finished->exitCode == 0 ? QString::fromUtf8(finished->output).trimmed() : QString();
}

static QList<GitHubProjectOpenPolicy::Clone> findClones(const SkillContext &context)
{
    QList<GitHubProjectOpenPolicy::Clone> clones;
    QStringList asked;
    for (const auto &[name, folder] : context.projects + context.onDesktop) {
        // A folder may be both a project and on the desktop; the name that comes first is kept.
        // After a stop, the folders that are left are passed over, so the list may be incomplete.
        if (context.stop.stop_requested() || asked.contains(folder))
            continue;
        asked << folder;
        clones << GitHubProjectOpenPolicy::Clone{name, gitOriginURL(folder, context.stop)};
    }
    return clones;
}

bool GitHubProjectOpenSkill::matches(const SkillContext &context) const
{
    // "Open React on GitHub" means a stranger's page, which only the brain may know.
    static const Phrase ownAccount = u"(my|our) git-hub";
    const auto hit = GitHubProjectOpenPolicy::parse(context.command);
    return hit
        && (hit->query.isEmpty() || hit->repoFromURL || context.projectNamed(hit->query)
            || ownAccount.in(context.command.request()));
}

QCoro::Task<SkillReceipt> GitHubProjectOpenSkill::execute(SkillContext context) const
{
    SkillReceipt receipt{.skillId = id(), .hands = {u"domain"_s}};
    const auto hit = GitHubProjectOpenPolicy::parse(context.command);
    if (!hit) {
        receipt.speak = u"I couldn't tell which GitHub repo to open."_s;
        receipt.chat = u"Say “pull up payments-api on my GitHub”, or paste an address like github.com/owner/repo."_s;
        co_return receipt;
    }
    // The login is read in the capture, hence on the calling thread, before the work moves to the
    // background.
    const QString url = co_await Background::ResultOf([=, login = BrillhavenSettings::githubLogin()] {
        const bool needsClones = !hit->query.isEmpty() && !hit->repoFromURL;
        return GitHubProjectOpenPolicy::url(
            *hit, needsClones ? findClones(context) : QList<GitHubProjectOpenPolicy::Clone>(), login);
    });
    // Nothing is opened after a stop, and the receipt goes back without any text.
    if (context.stop.stop_requested())
        co_return receipt;

    const MacActionResult opened = co_await MacAppLauncher::openPathOrURL(url);
    const bool isOpen = opened.status == MacActionResult::Status::Ok;
    receipt.status = isOpen ? SkillReceipt::Status::Ok : SkillReceipt::Status::Failed;
    receipt.speak = (isOpen ? u"Opened %1 in your browser."_s : u"Couldn't open %1."_s).arg(url);
    receipt.chat = isOpen ? u"Opened **%1** in the default browser."_s.arg(url) : opened.detail;
    if (isOpen && !hit->query.isEmpty() && QUrl(url).path().isEmpty()) { // GitHub's first page, in place of a project's
        const QString reason = u" It isn't known where %1 is on GitHub."_s.arg(hit->query);
        receipt.speak += reason;
        receipt.chat += reason;
    }
    receipt.evidence = {{u"url"_s, url}};
    receipt.tools = {u"open_path"_s};
    co_return receipt;
}
