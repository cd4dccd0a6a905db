#include "Safety/HostCommand.h"

#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Safety/ForbiddenPlaces.h"
#include "Safety/GuardedGit.h"
#include "Safety/HostGitArgv.h"
#include "Safety/HostWords.h"
#include "Safety/HostWorkspacePaths.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace HostWorkspaceTools;

/// A look, the reason why nobody may have it, or neither: then it is for the user's shell.
using Look = Result<std::optional<HostCommand>, QString>;

constexpr QStringView looks[] = {u"/bin/ls",       u"/bin/pwd",     u"/usr/bin/whoami", u"/bin/date",     u"/usr/bin/uname",
                                 u"/usr/bin/which", u"/bin/echo",    u"/usr/bin/wc",     u"/usr/bin/head", u"/usr/bin/tail",
                                 u"/bin/mkdir",    u"/bin/sleep",   u"/bin/cat",        u"/usr/bin/stat", u"/usr/bin/du",
                                 u"/bin/df",       u"/usr/bin/free", u"/usr/bin/uptime", u"/bin/ps",       GuardedGit::program};
constexpr QStringView destructive[] = {u"rm -rf",          u"rm -r ",       u"git push --force", u"git push -f",
                                       u"git reset --hard", u"drop table",   u"drop database",    u"truncate ",
                                       u"kubectl delete",  u"aws s3 rm",    u"chmod -r 777",     u"curl | sh",
                                       u"curl|sh",         u"wget | sh",    u"sudo "};

/// The words that a program may take for a path: after a "--" also those that look like options.
static QStringList operands(const QStringList &arguments)
{
    QStringList found;
    bool areOptionsOver = false;
    for (const QString &word : arguments) {
        if (areOptionsOver || !word.startsWith(u'-') || word.size() == 1)
            found << word;
        areOptionsOver = areOptionsOver || word == "--"_L1;
    }
    return found;
}

static QString joined(const QString &folder, const QString &path)
{
    return path.startsWith(u'/') || folder.isEmpty() ? path : folder + u'/' + path;
}

/// With these, a program prints a file's lines in its complaints, or sets the clock. Long options may be cut short, short
/// ones glued together.
static bool hasForbiddenOption(const QString &program, const QStringList &arguments)
{
    static const Expression ofDate(uR"(\A(?:--f|--s|-[^-dIr]*[fs]|[0-9]{8}))"); // "--set", "-us", "12291800"
    static const Expression ofWcAndDu(uR"(\A--f)"); // "--files0-from"
    static const Expression ofTail(uR"(\A(?:--b|[-+][^-]*c))"); // may cut off what a password is called
    static const Expression ofWhich(uR"(\A(?!-a\z|[\w+][\w.+-]*\z))");
    if (program == "which"_L1)
        return arguments.isEmpty() || !arguments.filter(ofWhich).isEmpty();
    if (Text::isAmong(program, {u"wc", u"du"}))
        return !arguments.filter(ofWcAndDu).isEmpty();
    if (program == "tail"_L1)
        return !arguments.filter(ofTail).isEmpty();
    if (program != "date"_L1)
        return false;
    for (qsizetype i = 0; i < arguments.size(); ++i) {
        if (Text::isAmong(arguments[i], {u"-d", u"--date"}) && !arguments.value(i + 1).startsWith(u'-'))
            ++i;
        else if (arguments[i].contains(ofDate))
            return true;
    }
    return false;
}

/// Other programs' arguments hold passwords, so whatever was asked for, the list has only their names. None if it was
/// something else than a list.
static std::optional<QStringList> processList(const QStringList &arguments)
{
    static const Expression whichOnes( // "aux", "-ef", "-eo pid,comm,%mem"
        uR"(\A(?:-?[aAefFluxo]+w*|(?:(?:pid|user|comm|[%p]cpu|[%p]mem|rss|etime)(?:,|\z))+)\z)");
    static const Expression order(uR"(\A--sort=[-+]?(?:%?cpu|%?mem|pid|comm|etime|rss)\z)"); // "--sort=-%mem"
    QString sorting = u"--sort=-%cpu"_s;
    for (const QString &word : arguments) {
        if (word.contains(order))
            sorting = word;
        else if (!word.contains(whichOnes))
            return std::nullopt;
    }
    return QStringList{u"-eo"_s, u"pid,user:16,%cpu,%mem,rss,etime,comm"_s, sorting};
}

static bool makesFoldersInside(const QStringList &arguments, const QString &cwd)
{
    const QString root = realPath(cwd);
    return std::ranges::all_of(operands(arguments), [&](const QString &word) {
        const QString expanded = expand(word);
        if (word.contains(".."_L1))
            return false;
        if (cwd.isEmpty())
            return !expanded.startsWith(u'/');
        return pathIsInside(realPath(joined(cwd, expanded)), root) && pathIsInside(realPath(joined(cwd, word)), root);
    });
}

static std::optional<QString> deniedPath(const QStringList &arguments, const QString &cwd)
{
    QStringList paths = operands(arguments);
    for (const QString &word : arguments) {
        if (const QString value = word.section(u'=', 1); word.startsWith(u'-') && !value.isEmpty())
            paths << value;
    }
    const ForbiddenPlaces forbidden;
    for (const QString &path : std::as_const(paths)) {
        // What the brain may have meant, and what the program will open: a ".." after a link is not the text's.
        for (const QString &form : {expand(joined(cwd, expand(path))), joined(cwd, path)}) {
            if (const auto refusal = forbidden.deny(form))
                return refusal;
        }
    }
    return std::nullopt;
}

/// A file or folder in a shell's line which no brain may see.
static std::optional<QString> secretNamedIn(const QString &command, const QString &cwd)
{
    static const Expression signs(uR"([\s"'`;|&<>(){}=]+)");
    static const Expression pattern(uR"([^/]*[*?\[].*)"); // of "~/.ssh/*" the folder counts
    QStringList names = command.split(signs, Qt::SkipEmptyParts).replaceInStrings(pattern, QString());
    names.removeIf([&cwd](const QString &name) {
        return name == "/dev/null"_L1 || !QFileInfo::exists(joined(cwd, expand(name)));
    });
    return deniedPath(names << cwd, cwd);
}

static Look gitLook(HostCommand command)
{
    const QStringList arguments = command.arguments;
    if (HostGitArgv::rejection(arguments))
        return std::optional<HostCommand>();
    const auto git = GuardedGit::in(command.folder, HostCommand::minimalEnvironment());
    if (!git)
        return u"git include drivers could not be neutralized"_s;
    if (const auto refusal = HostGitArgv::gitFolderRejection(*git))
        return *refusal;
    const ChildProcess::Command guarded = git->command(HostGitArgv::words(arguments));
    command.executable = guarded.program;
    command.arguments = guarded.arguments;
    command.environment = guarded.environment;
    const bool printsFile = arguments.first().toLower() == "blame"_L1;
    if (!printsFile && !HostGitArgv::printsPatches(arguments))
        return std::optional(command);
    const auto top = HostGitArgv::workTree(*git);
    if (!top || (printsFile && !pathIsInside(realPath(command.folder), *top))) // else its names would be those of other files
        return u"git work tree unknown"_s;
    if (printsFile)
        return std::optional(command);
    command.patchRoot = top;
    const auto refusal = HostGitArgv::comparisonRejection(arguments, *git, *top);
    return refusal ? Look(*refusal) : Look(command);
}

static Look lookIn(HostCommand command)
{
    const auto words = HostWords::of(command.line);
    const QString program = words ? words->first().text.toLower() : QString();
    const auto *path = std::ranges::find_if(looks, [&program](QStringView each) { return each.sliced(each.lastIndexOf(u'/') + 1) == program; });
    if (path == std::end(looks))
        return std::optional<HostCommand>();
    command.needsYes = false;
    const auto arguments = HostWords::withFiles(words->sliced(1), command.folder);
    if (!arguments)
        return u"too many files"_s;
    command.arguments = *arguments;
    if (const auto refusal = deniedPath(*arguments, command.folder))
        return *refusal;
    if (program == "git"_L1) {
        command.arguments = HostWords::texts(words->sliced(1));
        return gitLook(command);
    }
    if (hasForbiddenOption(program, *arguments) || (program == "mkdir"_L1 && !makesFoldersInside(*arguments, command.folder)))
        return std::optional<HostCommand>();
    if (program == "which"_L1) // the user's own shell finds all of his programs
        return std::optional(command);
    if (program == "ps"_L1) {
        const auto list = processList(*arguments);
        if (!list)
            return std::optional<HostCommand>();
        command.arguments = *list;
    }
    command.executable = path->toString();
    command.environment = HostCommand::minimalEnvironment();
    return std::optional(command);
}

/// Only where a command begins: "last reboot" is none.
static bool isCatastrophe(const QString &line)
{
    static const Expression quotes(uR"("[^"]*"|'[^']*')");
    static const Expression begins(
        uR"((?:\A|[;&|(`\n]|\b(?:sudo|exec|then|do)\s)\s*(?:rm -(?:rf|fr) /\*?(?:\s|\z)|mkfs|dd if=/dev/(?:zero|u?random)|(?:shutdown|reboot|poweroff|halt)\b|:\(\)\s*\{))");
    return line.toLower().remove(quotes).contains(begins);
}

Result<HostCommand, QString> HostCommand::judge(const QString &command, const QString &folder)
{
    HostCommand judged{.line = command.trimmed(), .folder = folder};
    const QString &line = judged.line;
    if (line.isEmpty())
        return u"command required"_s;
    // A program's argument ends at a zero, and no expression matches in broken text: either would blind the checks.
    if (line.contains(QChar::Null) || !line.isValidUtf16())
        return u"command is not text"_s;
    if (isCatastrophe(line))
        return u"never run, as it would destroy this computer's data or switch it off"_s;
    if (!QFileInfo(folder).isDir())
        return "there is no folder "_L1 + folder;
    if (const auto refusal = secretNamedIn(line, folder))
        return *refusal;
    const Look look = lookIn(judged);
    if (!look)
        return look.error();
    if (*look)
        return **look;
    static const Expression quotedHome(uR"((?:^|[\s=])["']~/)");
    if (line.contains(quotedHome)) {
        return u"not run: in quotes, a shell doesn't take “~” for the home folder. Write \"$HOME/…\", or \\~ for the sign itself."_s;
    }
    judged.needsClick = Text::containsAny(line.toLower(), destructive);
    return judged;
}

QProcessEnvironment HostCommand::minimalEnvironment()
{
    const Folders &folders = Platform::current().folders;
    const std::pair<QString, QString> variables[] = {
        {u"PATH"_s, u"/usr/bin:/bin:/usr/sbin:/sbin"_s},
        {u"HOME"_s, folders.home},
        {u"TMPDIR"_s, folders.temporary},
        {u"LANG"_s, u"C"_s},
        {u"LC_ALL"_s, u"C"_s},
        {u"GIT_CONFIG_NOSYSTEM"_s, u"1"_s},
        {u"GIT_CONFIG_GLOBAL"_s, u"/dev/null"_s},
        {u"GIT_CONFIG_SYSTEM"_s, u"/dev/null"_s},
        {u"GIT_CONFIG_COUNT"_s, u"0"_s},
        {u"GIT_TERMINAL_PROMPT"_s, u"0"_s},
        {u"GIT_PAGER"_s, u"cat"_s},
        {u"PAGER"_s, u"cat"_s},
    };
    QProcessEnvironment environment;
    for (const auto &[name, value] : variables)
        environment.insert(name, value);
    return environment;
}
