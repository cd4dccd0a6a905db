#include "Hands/Skills/GitHubProjectOpenSkill.h"

#include "Hands/Skills/GitHubProjectOpenPolicy.h"
#include "Platform/Background.h"
#include "Platform/Expression.h"
#include "Platform/Storage/UserFolders.h"
#include "Platform/Text.h"
#include "Safety/GuardedGit.h"
#include "Settings/ToolSettings.h"
#include "Windows/MacAppLauncher.h"

#include <QDir>

using namespace Qt::StringLiterals;

static QString gitOriginURL(const QString &folder, const std::stop_token &stop)
{
    const auto git = GuardedGit::in(folder, QProcessEnvironment::systemEnvironment());
    if (!git)
        return {};
    const auto finished = ChildProcess::runBlocking(git->command({u"remote"_s, u"get-url"_s, u"origin"_s}), stop);
    return finished && finished->exitCode == 0 ? QString::fromUtf8(finished->output).trimmed() : QString();
}

static QString addressFor(const GitHubProjectOpenPolicy::Hit &hit, const QDir &desktop, const std::stop_token &stop)
{
    const QStringList names = desktop.entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
    QStringList remotes;
    for (const QString &name : names) {
        if (!stop.stop_requested() && desktop.exists(name + "/.git"_L1))
            remotes << gitOriginURL(desktop.filePath(name), stop);
    }
    return GitHubProjectOpenPolicy::url(hit, remotes, names);
}

/// "Fix github.com/a/b/issues/5", "open a pull request on GitHub" and "is OpenSSL on GitHub?" are for the brain.
static bool asksForRepositoryPage(QString text)
{
    static const Expression address(uR"(\S*github\.com[/:](\S*))");
    static const Expression pageWithin(uR"(^[^/]+/[^/]+/\w)");
    static const Expression letter(uR"(\p{L})");
    const auto has = [&text](std::initializer_list<QStringView> phrases) {
        return std::ranges::any_of(phrases, [&](QStringView phrase) { return Text::containsWord(text, phrase); });
    };
    const QString path = address->match(text).captured(1);
    text.remove(address);
    if (pageWithin->match(path).hasMatch() || Text::containsAny(text, {u"explain", u"what is", u"summar", u"readme"})
        || has({u"issue", u"issues", u"pr", u"prs", u"pull request", u"pull requests"}))
        return false;
    return has({u"open", u"show", u"pull up", u"bring up", u"bring me", u"see", u"visit", u"go to"})
        || (!path.isEmpty() && !letter->match(text).hasMatch());
}

bool GitHubProjectOpenSkill::matches(const QString &utterance) const
{
    return GitHubProjectOpenPolicy::parse(utterance, {}) && asksForRepositoryPage(utterance.toLower());
}

QCoro::Task<SkillReceipt> GitHubProjectOpenSkill::execute(SkillContext context) const
{
    SkillReceipt receipt{.skillId = id(), .hands = {u"domain"_s}};
    const auto hit = GitHubProjectOpenPolicy::parse(context.utterance, BrillhavenSettings::githubLogin());
    if (!hit) {
        receipt.speak = u"I couldn't tell which GitHub repo to open."_s;
        receipt.chat = u"Say “pull up payments-api on my GitHub”, or paste an address like github.com/owner/repo."_s;
        co_return receipt;
    }
    const QString url =
        co_await Background::ResultOf([hit, desktop = UserFolders::shared().desktop, stop = context.stop] {
            return addressFor(*hit, desktop, stop);
        });
    if (context.stop.stop_requested())
        co_return receipt;

    const QString line = co_await MacAppLauncher::openPathOrURL(url);
    const bool isOpen = line.startsWith("OK:"_L1);
    receipt.status = isOpen ? SkillReceipt::Status::Ok : SkillReceipt::Status::Failed;
    receipt.speak = (isOpen ? u"Opened %1 in your browser."_s : u"Couldn't open %1."_s).arg(url);
    receipt.chat = isOpen ? u"Opened **%1** in the default browser."_s.arg(url) : line;
    receipt.evidence = {{u"url"_s, url}};
    receipt.tools = {u"open_path"_s};
    co_return receipt;
}
