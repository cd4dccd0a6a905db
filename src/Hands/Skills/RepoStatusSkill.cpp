/*
 * Answers questions about uncommitted changes by running `git status --short --branch` in one
 * project's folder. A table of phrases recognizes the question and may capture a project's name;
 * `matches` and `execute` each apply it to the command. The folder is that of the named project,
 * or else the first in the context's list. The output is summed up for speech and shown in full in
 * the chat.
 */
#include "Hands/Skills/RepoStatusSkill.h"

#include "Hands/CliHand.h"
#include "Platform/Background.h"
#include "Safety/GuardedGit.h"

using namespace Qt::StringLiterals;
using Status = SkillReceipt::Status;

// The parameters are values, so that they live in the coroutine's frame across both waits. A
// folder that gets no guard yields an error text in place of a result.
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

// These are macros because only literals can be joined at compile time into one phrase.
#define NOW "([right] now|today|currently|again)"
#define REPOSITORY "([the|my|our] (repo|repository|working-tree|git tree|branch))"
#define HERE "(here|(this|the|my|our) [current] (repo|repository|project|folder|branch))"
#define STATUS                                                                                          \
    "(git-stat[us]|(repo|repository|working-tree) status|status of [the|my|our] [git] (repo|repository" \
    "|working-tree)|working-tree)"

static const Phrase questions[] = {
    (u"[(show|tell|give|get|check|run|do|see|print|read|list) [me|us]] [the|my|our|a|any|all] [current|latest|quick]"
     " " STATUS " [(in|of|for|on) (" HERE "|{project})] [" NOW "]"),
    // Not "what is git status", nor "what is a working tree".
    (u"(what|how)('s|s| is| are) (the|my|our) !(working-tree) [current|latest] " STATUS " [(in|of|for|on) (" HERE
     "|{project})] [" NOW "]"),
    // Without a project, they mean all of them.
    (u"[(show|tell) me] what('s|s| is| do i have| have i) [still] (dirty|uncommitted|unstaged|not committed [yet])"
     " (in|of|for|on) (" HERE "|{project}) [" NOW "]"),
    (u"(do (i|we) have|have (i|we) got|are there) [still] [any] (uncommitted|unstaged) [changes|files|work]"
     " (in|of|for|on) (" HERE "|{project}) [" NOW "]"),
    (u"is (git|" REPOSITORY "|{project}) [still|all] (clean|dirty) [" NOW "]"),
    (u"(tell me|check|see) (if|whether) (git|" REPOSITORY "|{project}) is [still|all] (clean|dirty)"),
};

bool RepoStatusSkill::matches(const SkillContext &context) const
{
    const auto asked = context.command.takenBy(questions);
    // Without a name, one known project is enough. With none, the question is still taken if there
    // is no brain to answer it, and `execute` then says that it knows no project.
    const QString project = asked.words("project"_L1); // none for "here" and "the repo"
    return asked
        && (project.isEmpty() ? !context.projects.isEmpty() || !context.hasBrain
                              : context.projectNamed(project).has_value());
}

QCoro::Task<SkillReceipt> RepoStatusSkill::execute(SkillContext context) const
{
    const auto named = context.projectNamed(context.command.takenBy(questions).words("project"_L1));
    // Also keeps `first()` below from being called on an empty list.
    if (!named && context.projects.isEmpty()) {
        co_return {.status = Status::Clarify,
                   .skillId = id(),
                   .speak = u"I know of no project yet."_s,
                   .chat = u"I know of no project yet. Ask again once a coding agent has worked in one."_s};
    }
    SkillReceipt receipt{.skillId = id(), .hands = {u"cli"_s}, .tools = {u"cli_git_status"_s}};
    const QString folder = (named ? *named : context.projects.first()).folder;
    const QStringList words{u"status"_s, u"--short"_s, u"--branch"_s};
    // Only shown and recorded; `runGit` gets the folder and the words separately.
    const QString command = u"%1 -C %2 %3"_s.arg(GuardedGit::program, folder, words.join(u' '));
    const QString plan = u"Ran: `%1`"_s.arg(command);

    const CliHand::ProcResult result = co_await runGit(folder, words, context.stop);
    // This is not git's own nonzero exit, which still brings output and ends as Partial below.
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
    // `arg` with several arguments fills all places in one pass, so a "%1" in git's output stays
    // as it is.
    receipt.chat =
        u"**Git status** · %1\n\n%2\n\n```\n%3\n```"_s.arg(folder, plan, output.isEmpty() ? u"(clean)"_s : output)
        + SkillReceipt::receiptFooter(receipt.evidence);
    // Added after the footer is built, which therefore lists only the folder and the exit code.
    receipt.evidence.insert(u"command"_s, command);
    co_return receipt;
}
