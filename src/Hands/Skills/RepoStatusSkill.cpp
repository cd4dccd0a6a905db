#include "Hands/Skills/RepoStatusSkill.h"

#include "Hands/CliHand.h"
#include "Platform/Background.h"
#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/UserFolders.h"
#include "Safety/GuardedGit.h"

#include <QDir>

using namespace Qt::StringLiterals;
using Status = SkillReceipt::Status;

static QCoro::Task<QString> resolveCwd(QString given)
{
    if (!given.isEmpty())
        co_return Paths::expandingTilde(given, Platform::current().folders.home);
    co_return co_await Background::ResultOf([usual = QString(UserFolders::shared().desktop + "/brillhaven"_L1)] {
        return QFileInfo::exists(usual + "/.git"_L1) ? usual : QDir::currentPath();
    });
}

static QCoro::Task<CliHand::ProcResult> runGit(QString folder, QStringList words, std::stop_token stop)
{
    const auto git = co_await Background::ResultOf(
        [folder] { return GuardedGit::in(folder, QProcessEnvironment::systemEnvironment()); });
    if (!git)
        co_return u"Git could not open this folder or check its settings."_s;
    co_return co_await CliHand::runProcess(git->command(words), stop);
}

static QString summaryOf(const QString &output)
{
    if (output.isEmpty() || (output.startsWith("##"_L1) && !output.contains(u'\n')))
        return u"Working tree looks clean."_s;
    const qsizetype lines = output.split(u'\n', Qt::SkipEmptyParts).size();
    return lines < 2 ? u"Got git status."_s : u"Git status: %1 changed path(s)."_s.arg(lines - 1);
}

/// The command's project, as it was spoken. Empty for "here" and "the repo", none if it is another request.
static std::optional<QString> projectMeant(const WholeCommand &command)
{
// Not "what is git status", nor "what is a working tree".
#define ASKING                                                                   \
    R"((?:(?:show|tell|give|get|check|run|do|see|print|read|list)(?: me| us)? )" \
    R"(|(?:what|how)(?:'?s| is| are) (?=(?:the|my|our) (?!working[ -]tree$)))?)" \
    R"((?:(?:a|an|the|my|our|current|latest|quick|any|all)(?: of)? )*)"
#define PLACE                                                                                                                         \
    R"((?: (?:in|of|for|on) (?:here|(?:this|the|my|our|the current|this current) (?:repo|repository|project|folder|branch)|(.+?)))?)" \
    R"((?: (?:right )?now| today| currently| again)?$)"
#define REPOSITORY                                                                                         \
    R"((?:it|git|everything|(?:the |my |our )?(?:repo|repository|working[ -]tree|git tree|branch)|(.+?)))"
    static const Expression forms[] = {
        Expression(uR"((?i)^)" ASKING R"((?:git ?stat(?:us)?|(?:repo|repository|project|working[ -]tree) status)"
                   R"(|status of (?:the |my |our )?(?:git )?(?:repo|repository|working[ -]tree)|working[ -]tree)"
                   R"(|(?:uncommitted|unstaged|dirty)(?: (?:changes|files|work|stuff))?))" PLACE),
        Expression(
            uR"((?i)^(?:(?:show|tell) me )?what(?:'?s| is| do i have| have i)(?: still)? (?:dirty|uncommitted|unstaged|not committed(?: yet)?))" PLACE),
        Expression(
            uR"((?i)^(?:do (?:i|we) have|have (?:i|we) got|are there)(?: still)?(?: any)? (?:uncommitted|unstaged)(?: (?:changes|files|work))?)" PLACE),
        Expression(uR"((?i)^is )" REPOSITORY R"((?: still| all)? (?:clean|dirty)(?: now)?$)"),
        Expression(uR"((?i)^(?:tell me|check|see) (?:if|whether) )" REPOSITORY
                   R"( is (?:still |all )?(?:clean|dirty)$)"),
    };
#undef ASKING
#undef PLACE
#undef REPOSITORY
    for (const Expression &form : forms) {
        if (const auto match = command.match(form); match.hasMatch())
            return match.captured(1);
    }
    return std::nullopt;
}

bool RepoStatusSkill::matches(const SkillContext &context) const
{
    if (!context.command.mentions({u"stat", u"clean", u"dirty", u"commit", u"unstaged", u"working"}))
        return false;
    const auto project = projectMeant(context.command);
    return project && (project->isEmpty() || context.projectNamed(*project));
}

QCoro::Task<SkillReceipt> RepoStatusSkill::execute(SkillContext context) const
{
    SkillReceipt receipt{.skillId = id(), .hands = {u"cli"_s}, .tools = {u"cli_git_status"_s}};
    const auto named = context.projectNamed(projectMeant(context.command).value_or(QString()));
    const QString latest = context.projects.isEmpty() ? QString() : context.projects.first().folder;
    const QString folder = co_await resolveCwd(named ? named->folder : latest);
    const QStringList words{u"status"_s, u"--short"_s, u"--branch"_s};
    const QString command = u"%1 -C %2 %3"_s.arg(GuardedGit::program, folder, words.join(u' '));
    const QString plan = u"Ran: `%1`"_s.arg(command);

    const CliHand::ProcResult result = co_await runGit(folder, words, context.stop);
    if (!result) {
        receipt.speak = u"Git status failed."_s;
        receipt.chat = plan + "\n\nError: "_L1 + result.error();
        receipt.evidence = {{u"cwd"_s, folder}, {u"error"_s, result.error()}};
        co_return receipt;
    }
    const QString output = result->text.trimmed();
    receipt.status = result->status == 0 ? Status::Ok : Status::Partial;
    receipt.speak = summaryOf(output);
    receipt.evidence = {{u"cwd"_s, folder}, {u"exit"_s, QString::number(result->status)}};
    receipt.chat =
        u"**Git status** · %1\n\n%2\n\n```\n%3\n```"_s.arg(folder, plan, output.isEmpty() ? u"(clean)"_s : output)
        + SkillReceipt::receiptFooter(receipt.evidence);
    receipt.evidence.insert(u"command"_s, command);
    co_return receipt;
}
