#include "Safety/HostGitArgv.h"

#include "Platform/Expression.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Safety/ForbiddenPlaces.h"
#include "Safety/GuardedGit.h"
#include "Safety/HostWorkspacePaths.h"

#include <QDirIterator>

#include <span>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

using Flags = std::span<const QStringView>;

constexpr QStringView statusFlags[] = {u"--short",  u"-s",        u"-sb",       u"--porcelain",
                                       u"--branch", u"-b",        u"-u",        u"--untracked-files",
                                       u"-z",       u"--ignored", u"--no-color"};
constexpr QStringView diffFlags[] = {u"--stat",   u"--name-only", u"--name-status", u"--numstat",     u"--shortstat",
                                     u"--cached", u"--staged",    u"--no-ext-diff", u"--no-textconv", u"--no-color"};
constexpr QStringView logFlags[] = {
    u"--oneline",     u"--stat",     u"--name-only", u"--name-status", u"--no-ext-diff",
    u"--no-textconv", u"--no-color", u"-p",          u"--patch",       u"-n",
    u"--max-count",   u"--since",    u"--after",     u"--until",       u"--before",
    u"--author",      u"--all",      u"--no-merges", u"--decorate",    u"--reverse",
    u"--graph",       u"--format",   u"--pretty",    u"--date",        u"--grep",
    u"--numstat",     u"--follow",   u"--merges",    u"--shortstat",   u"-S",
    u"--branches",    u"--remotes",  u"--tags",      u"--not",         u"--first-parent"};
/// With these flags, `GitPatchScreen` could not tell patches from other text.
constexpr QStringView reshapingFlags[] = {u"--graph", u"--format", u"--pretty"};
constexpr QStringView showFlags[] = {
    u"--oneline", u"--stat",  u"--name-only", u"--name-status", u"--no-ext-diff", u"--no-textconv", u"--no-color",
    u"-p",        u"--patch", u"-s",          u"--no-patch"};
constexpr QStringView revParseFlags[] = {
    u"--is-inside-work-tree", u"--show-toplevel", u"--abbrev-ref", u"--verify", u"--quiet", u"--short"};
constexpr QStringView branchFlags[] = {
    u"--list", u"--show-current", u"--no-color", u"-v",       u"-vv",         u"--verbose", u"-a", u"--all",
    u"-r",     u"--remotes",      u"--contains", u"--merged", u"--no-merged", u"--sort"};
constexpr QStringView blameFlags[] = {u"-L", u"-w", u"-s", u"-e", u"--date"};
constexpr QStringView listFilesFlags[] = {u"-o", u"--others",  u"-m",       u"--modified",
                                          u"-d", u"--deleted", u"--cached", u"--exclude-standard"};
constexpr QStringView tagFlags[] = {u"-l",       u"--list",      u"-n",          u"--contains",
                                    u"--merged", u"--no-merged", u"--points-at", u"--sort"};
constexpr QStringView remoteFlags[] = {u"-v", u"--verbose"};
constexpr QStringView describeFlags[] = {u"--tags", u"--always", u"--abbrev", u"--all", u"--long"};
constexpr QStringView countFlags[] = {u"-n", u"--date"};
/// With one of these, branches and tags are listed and not made.
constexpr QStringView listingFlags[] = {u"-l", u"--list", u"--contains", u"--merged", u"--no-merged", u"--points-at"};
constexpr QStringView branchChangingFlags[] = {u"-d", u"-D",       u"-m",     u"-M",     u"-c",     u"-C",
                                               u"-f", u"--delete", u"--move", u"--copy", u"--force"};

constexpr QStringView none[] = {u""}, noneOrUrl[] = {u"", u"get-url"}, noneOrShow[] = {u"", u"show"},
                      list[] = {u"list"};

constexpr struct
{
    QStringView name;
    Flags flags;
    std::span<const QStringView> verbs = {}; ///< the first operand, where another would change something
} hostGitSubcommands[] = {{u"status", statusFlags},
                          {u"diff", diffFlags},
                          {u"log", logFlags},
                          {u"show", showFlags},
                          {u"blame", blameFlags},
                          {u"ls-files", listFilesFlags},
                          {u"describe", describeFlags},
                          {u"rev-parse", revParseFlags},
                          {u"branch", branchFlags, none},
                          {u"tag", tagFlags, none},
                          {u"remote", remoteFlags, noneOrUrl},
                          {u"reflog", countFlags, noneOrShow},
                          {u"stash", countFlags, list},
                          {u"worktree", {}, list}};

static QString subcommandOf(const QStringList &userArgs)
{
    return userArgs.value(0).toLower();
}

/// Of the words after the subcommand: those before a "--" that begin with "-", and all the others.
static std::pair<QStringList, QStringList> flagsAndOperands(const QStringList &userArgs)
{
    QStringList flags, operands;
    bool areFlagsOver = false;
    for (const QString &word : userArgs.mid(1)) {
        if (!areFlagsOver && word == "--"_L1)
            areFlagsOver = true;
        else
            (!areFlagsOver && word.startsWith(u'-') ? flags : operands) << word;
    }
    return {flags, operands};
}

static bool isAllowed(const QString &flag, Flags allowed)
{
    static const Expression count(uR"(\A-n?[0-9]+\z)"), lines(uR"(\A-L[0-9,+]+\z)");
    return Text::isAmong(flag.section(u'=', 0, 0), allowed) || (Text::isAmong(u"-n", allowed) && flag.contains(count))
        || (Text::isAmong(u"-L", allowed) && flag.contains(lines));
}

std::optional<QString> HostGitArgv::rejection(const QStringList &userArgs)
{
    using std::ranges::any_of;
    const QString name = subcommandOf(userArgs);
    const auto *subcommand =
        std::ranges::find_if(hostGitSubcommands, [&](const auto &row) { return row.name == name; });
    if (subcommand == std::end(hostGitSubcommands))
        return u"git subcommand not allowlisted"_s;
    if (any_of(userArgs, [](const QString &word) {
            return word == "-c"_L1 || word.startsWith("--config"_L1) || word == "--exec-path"_L1;
        }))
        return u"git config override not allowed"_s;

    const auto [flags, operands] = flagsAndOperands(userArgs);
    if (any_of(flags, [](const QString &flag) { return flag.section(u'=', 0, 0) == "--output"_L1; }))
        return u"git --output is not allowed"_s;
    if (name == "branch"_L1
        && any_of(userArgs, [](const QString &word) { return Text::isAmong(word, branchChangingFlags); }))
        return u"git branch mutation not allowed"_s;
    const bool hasPatches = flags.contains("-p"_L1) || flags.contains("--patch"_L1);
    for (const QString &flag : flags) {
        if (!isAllowed(flag, subcommand->flags)
            || (hasPatches && Text::isAmong(flag.section(u'=', 0, 0), reshapingFlags)))
            return "git flag not allowlisted: "_L1 + flag;
    }
    if (name == "show"_L1 && any_of(operands, [](const QString &operand) { return operand.contains(u':'); }))
        return u"git show is for commits only"_s; // "HEAD:.env" is a file
    // "git stash -- list" stashes the file "list".
    if (!subcommand->verbs.empty() && userArgs.contains("--"_L1))
        return u"git %1 takes no “--”"_s.arg(name);
    const bool isListing =
        any_of(flags, [](const QString &flag) { return Text::isAmong(flag.section(u'=', 0, 0), listingFlags); });
    if (!subcommand->verbs.empty() && !isListing && !Text::isAmong(operands.value(0), subcommand->verbs))
        return u"git %1 is list-only"_s.arg(name);
    return std::nullopt;
}

/// Empty if git has no answer; none if it could not be asked or understood.
static std::optional<QString> answerOf(const GuardedGit &git, const QStringList &words, const QString &input = {})
{
    ChildProcess::Command command = git.command(words);
    command.input = input.toLocal8Bit();
    command.limit = 2s;
    const auto finished = ChildProcess::runBlocking(command);
    if (!finished)
        return std::nullopt;
    return finished->exitCode == 0 ? Text::fromUtf8(finished->output) : QString();
}

std::optional<QString> HostGitArgv::workTree(const GuardedGit &git)
{
    auto top = answerOf(git, {u"rev-parse"_s, u"--show-toplevel"_s});
    if (top)
        top->chop(1);
    return top;
}

static bool linksToSecret(const QString &gitFolder, const ForbiddenPlaces &forbidden)
{
    using HostWorkspaceTools::realPath;
    for (const auto below : {""_L1, "/rebase-merge"_L1, "/rebase-apply"_L1, "/sequencer"_L1}) {
        QDirIterator entries(realPath(gitFolder) + below,
                             QDir::AllEntries | QDir::System | QDir::Hidden | QDir::NoDotAndDotDot);
        while (entries.hasNext()) {
            const QString path = entries.next();
            if (realPath(path) != path && forbidden.deny(path))
                return true;
        }
    }
    return false;
}

std::optional<QString> HostGitArgv::gitFolderRejection(const GuardedGit &git)
{
    const auto answer = answerOf(git, {u"rev-parse"_s, u"--git-dir"_s, u"--git-common-dir"_s});
    if (answer && answer->isEmpty()) // no repository
        return std::nullopt;
    if (!answer || answer->count(u'\n') != 2)
        return u"git folder unknown"_s;
    const ForbiddenPlaces forbidden;
    for (const QString &named : answer->chopped(1).split(u'\n')) {
        const QString folder = named.startsWith(u'/') ? named : git.folder() + u'/' + named;
        if (forbidden.deny(folder + "/HEAD"_L1) || linksToSecret(folder, forbidden))
            return u"git folder leads to a blocked path"_s;
    }
    return std::nullopt;
}

/// Whether the operand leaves the work tree as git judges it: by the text alone, so "../shop/x" does even in "shop".
static bool leaves(const QString &workTree, const QString &folder, const QString &operand)
{
    const QString path = operand.startsWith(u'/') ? operand : folder + u'/' + operand;
    if (!Paths::isWithin(path, workTree))
        return true;
    int depth = 0;
    for (const QString &name : path.sliced(workTree.size()).split(u'/', Qt::SkipEmptyParts)) {
        if (name != "."_L1 && (depth += name == ".."_L1 ? -1 : 1) < 0)
            return true;
    }
    return false;
}

std::optional<QString> HostGitArgv::comparisonRejection(const QStringList &userArgs, const GuardedGit &git,
                                                        const QString &top)
{
    const QStringList operands = flagsAndOperands(userArgs).second;
    const bool isShow = subcommandOf(userArgs) == "show"_L1;
    if ((subcommandOf(userArgs) != "diff"_L1 && !isShow) || operands.isEmpty())
        return std::nullopt;

    const QString folder = HostWorkspaceTools::realPath(git.folder());
    if (!isShow && std::ranges::any_of(operands, [&](const QString &operand) { return leaves(top, folder, operand); }))
        return u"git diff outside the work tree"_s;

    static const Expression range(uR"(\.{2,3})"); // "main..next"
    static const Expression rangeSigns(uR"(\A\^|\^[@-][0-9]*\z)"); // "^main", "main^@", "main^-2"
    QString names;
    for (const QString &operand : operands) {
        const auto dots = range->match(operand);
        QStringList revisions{operand};
        if (dots.hasMatch())
            revisions << operand.first(dots.capturedStart()) << operand.sliced(dots.capturedEnd());
        for (QString &name : revisions) {
            name.remove(rangeSigns);
            names += name + u'\n' + name + "^{}\n"_L1; // the second is what a tag of that name stands for
        }
    }
    const auto types = answerOf(git, {u"cat-file"_s, u"--batch-check=%(objecttype)"_s}, names);
    const QStringList found = types.value_or(QString()).split(u'\n', Qt::SkipEmptyParts);
    if (found.isEmpty() || found.contains("blob"_L1) || found.contains("tree"_L1))
        return isShow ? u"git show is for commits only"_s : u"git diff compares commits only"_s;
    return std::nullopt;
}

bool HostGitArgv::printsPatches(const QStringList &userArgs)
{
    return Text::isAmong(subcommandOf(userArgs), {u"diff", u"log", u"show"});
}

QStringList HostGitArgv::words(const QStringList &userArgs)
{
    if (!printsPatches(userArgs))
        return userArgs;
    return QStringList{userArgs.first(), u"--no-color"_s, u"--no-relative"_s, u"--src-prefix=a/"_s,
                       u"--dst-prefix=b/"_s}
    + userArgs.mid(1);
}
