#include "Hands/Skills/RepoStatusSkill.h"

#include "Hands/CliHand.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/UserFolders.h"
#include "Platform/Text.h"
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

bool RepoStatusSkill::matches(const QString &utterance) const
{
    if (Text::isLongerThan(utterance, 160))
        return false;
    const QString text = utterance.toLower();
    if (Text::startsWithAny(text, {u"session update", u"how do i ", u"how can i ", u"how to "})
        || text.contains("do not re-run tools"_L1)
        || (text.contains("hands runtime"_L1) && text.contains("shipped"_L1)))
        return false;
    // As a word: "clean up the digits" asks for no repository.
    return Text::containsAny(text,
                             {u"git status", u"gitstat", u"repo status", u"repository status", u"project status",
                              u"working tree", u"uncommitted", u"what's dirty", u"whats dirty", u"is it clean"})
        || (Text::containsWord(text, u"git") && Text::containsAny(text, {u"status", u"clean", u"dirty"}));
}

QCoro::Task<SkillReceipt> RepoStatusSkill::execute(SkillContext context) const
{
    SkillReceipt receipt{.skillId = id(), .hands = {u"cli"_s}, .tools = {u"cli_git_status"_s}};
    const QString folder = co_await resolveCwd(context.cwd.value_or(QString()));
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
