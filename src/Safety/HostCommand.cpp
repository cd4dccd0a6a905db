#include "Safety/HostCommand.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Safety/ForbiddenPlaces.h"
#include "Safety/GuardedGit.h"
#include "Safety/HostGitArgv.h"
#include "Safety/HostWorkspacePaths.h"
#include "Safety/SecretText.h"

#include <QFile>
#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace HostWorkspaceTools;

/// A look, the reason why nobody may have it, or neither: then it is for the user's shell.
using Look = Result<std::optional<HostCommand>, QString>;

constexpr QStringView looks[] = {u"/bin/ls",        u"/bin/pwd",       u"/usr/bin/whoami", u"/bin/date",
                                 u"/usr/bin/uname", u"/usr/bin/which", u"/bin/echo",       u"/usr/bin/wc",
                                 u"/usr/bin/head",  u"/usr/bin/tail",  u"/bin/mkdir",      u"/bin/sleep",
                                 u"/bin/cat",       u"/usr/bin/stat",  u"/usr/bin/du",     u"/bin/df",
                                 u"/usr/bin/free",  u"/bin/ps",        u"/usr/bin/uptime", GuardedGit::program};

static QString atHome(QString path)
{
    return path == "~"_L1 || path.startsWith("~/"_L1) ? path.replace(0, 1, Platform::current().folders.home) : path;
}

/// The words as a program gets them. None if the line means something that only a shell can do, as "*" and "|".
static std::optional<QStringList> plainWords(const QString &line)
{
    static const Expression piece(
        uR"re(\G(?|'([^'\r\n]*)'|"([^"$`\\\r\n]*)"|\\([^\r\n])|([^\s"'$`;|&<>(){}!*?[#\\]+))([ \t]*))re");
    QStringList words;
    QString word;
    qsizetype end = 0;
    for (auto pieces = piece->globalMatch(line); pieces.hasNext();) {
        const auto match = pieces.next();
        end = match.capturedEnd();
        word += match.captured(1);
        if (end == line.size() || match.capturedLength(2) > 0)
            words << atHome(std::exchange(word, {}));
    }
    return end == line.size() ? std::optional(words) : std::nullopt;
}

static QString withoutRedirectedErrors(QString line)
{
    static const Expression redirection(uR"(\s2>(?:&1|\s?/dev/null)\z)"); // which brains write by habit
    return line.remove(redirection);
}

bool HostCommand::isPlain(const QString &line)
{
    return plainWords(withoutRedirectedErrors(line.trimmed())).has_value();
}

/// With these, a program prints a file's lines in its complaints, sets the clock, or cuts off what a password is called.
/// Long options may be cut short, short ones glued together.
static bool hasRefusedOption(const QString &program, const QStringList &arguments)
{
    static const Expression refused(
        uR"(\A(?:date (?:--f|--s|-[^-dIr]*[fs]|[0-9]{8})|(?:wc|du) --f|tail (?:--b|[-+][^-]*c)|which (?!-a\z|[\w+][\w.+-]*\z)))");
    return std::ranges::any_of(arguments,
                               [&program](const QString &each) { return (program + u' ' + each).contains(refused); });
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

static bool makesFoldersInside(const QStringList &arguments, const QString &folder)
{
    const QString root = realPath(folder);
    return std::ranges::all_of(arguments, [&](const QString &path) {
        const QString place = realPath(path.startsWith(u'/') ? path : folder + u'/' + path);
        return !path.contains(".."_L1) && pathIsInside(place, root) && !refusalOfNewFolder(place);
    });
}

/// The folder, or a file or folder of that name, which no brain may see. Any word of a shell's line may name one, if it
/// is there.
static std::optional<QString> secretAmong(QStringList names, const QString &folder)
{
    names << QString();
    static const Expression pattern(uR"([^/]*[*?\[].*)"); // of "~/.ssh/*" the folder counts
    const ForbiddenPlaces forbidden;
    for (QString &name : names) {
        const QString path = atHome(name.remove(pattern));
        const QString whole = path.startsWith(u'/') ? path : folder + u'/' + path;
        const auto refusal = forbidden.deny(whole);
        // The links in /proc lead each process elsewhere.
        if (refusal && (QFileInfo::exists(whole) || realPath(whole).startsWith("/proc/"_L1)))
            return refusal;
    }
    return std::nullopt;
}

/// Which files the user's own git ignores everywhere, and which folders of others it trusts. His other settings may name
/// programs.
static QProcessEnvironment gitEnvironment()
{
    QProcessEnvironment environment = HostCommand::minimalEnvironment();
    QProcessEnvironment own = environment;
    own.remove(u"GIT_CONFIG_GLOBAL"_s);
    const auto settings =
        ChildProcess::runBlocking({.program = GuardedGit::program.toString(),
                                   .arguments = {u"config"_s, u"--global"_s, u"--includes"_s, u"-z"_s,
                                                 u"--get-regexp"_s, uR"(^(core\.excludesfile|safe\.directory)$)"_s},
                                   .folder = Platform::current().folders.home,
                                   .environment = own});
    int count = 0;
    for (const QByteArray &setting : settings ? settings->output.split('\0') : QByteArrayList()) {
        const qsizetype nameEnd = setting.indexOf('\n');
        if (nameEnd < 0)
            continue;
        environment.insert(u"GIT_CONFIG_KEY_%1"_s.arg(count), QString::fromUtf8(setting.first(nameEnd)));
        environment.insert(u"GIT_CONFIG_VALUE_%1"_s.arg(count++), QFile::decodeName(setting.sliced(nameEnd + 1)));
    }
    environment.insert(u"GIT_CONFIG_COUNT"_s, QString::number(count));
    return environment;
}

static Look gitLook(HostCommand command)
{
    const QStringList arguments = command.arguments;
    if (HostGitArgv::rejection(arguments))
        return std::optional<HostCommand>();
    const auto git = GuardedGit::in(command.folder, gitEnvironment());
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
    // Outside of it, a file's name would be that of another one.
    if (!top || (printsFile && !pathIsInside(realPath(command.folder), *top)))
        return u"git work tree unknown"_s;
    if (printsFile) {
        const ForbiddenPlaces forbidden; // also of what is gone, as git still has it
        const auto isSecret = [&](const QString &name) {
            return forbidden.deny(command.folder + u'/' + name).has_value();
        };
        return std::ranges::any_of(arguments, isSecret) ? Look(u"blocked file"_s) : Look(command);
    }
    command.patchRoot = top;
    const auto refusal = HostGitArgv::comparisonRejection(arguments, *git, *top);
    return refusal ? Look(*refusal) : Look(command);
}

static Look lookIn(HostCommand command, const std::optional<QStringList> &words)
{
    const QString program = words ? words->first().toLower() : QString();
    const auto *path = std::ranges::find_if(
        looks, [&program](QStringView each) { return each.sliced(each.lastIndexOf(u'/') + 1) == program; });
    if (path == std::end(looks))
        return std::optional<HostCommand>();
    command.needsYes = false;
    command.arguments = words->sliced(1);
    if (program == "git"_L1)
        return gitLook(command);
    if (hasRefusedOption(program, command.arguments)
        || (program == "mkdir"_L1 && !makesFoldersInside(command.arguments, command.folder)))
        return std::optional<HostCommand>();
    if (program == "which"_L1) { // the user's own shell finds all of his programs, in a project perhaps a "which", too
        command.folder = Platform::current().folders.home;
        return std::optional(command);
    }
    if (program == "ps"_L1) {
        const auto list = processList(command.arguments);
        if (!list)
            return std::optional<HostCommand>();
        command.arguments = *list;
    }
    command.executable = path->toString();
    command.environment = HostCommand::minimalEnvironment();
    return std::optional(command);
}

/// Only where a command begins: "last reboot" is none, and neither is a commit's message.
static bool isCatastrophe(QString line)
{
    static const Expression inShell(uR"(sh\s+-\w*c\s+(["'])(.*?)\1)");
    static const Expression quotes(uR"((["'])(?:([^\s"';|&(]*)|[\s\S]*?)\1)"); // "$HOME" is a word, a message is none
    static const Expression catastrophe(
        uR"((?:\A|[;&|({`\n])\s*)" // a command begins, perhaps behind what runs it
        uR"((?:(?:sudo|env|exec|nohup|time|systemctl|then|do|else|-\S+|\w+=\S*)\s+)*(?:/[\w/]*/)?)"
        uR"((?:rm\s(?:-\S+\s+)+(?:/|~/?|\$HOME/?)\*?(?![^\s;&|)])|mkfs|dd\s[^;&|]*of=/dev/(?!null))"
        uR"(|(?:shutdown|reboot|poweroff|halt)(?![^\s;&|)])|:\(\)\s*\{))");
    return line.replace(inShell, u";\\2;"_s).replace(quotes, u"\\2"_s).contains(catastrophe);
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

    static const Expression signs(uR"((?:[\s"'`;|&<>(){}=]|/dev/(?:null|zero|u?random|std\w+)\b)+)"),
        home(uR"(\$HOME\b|\$\{HOME\})");
    const auto words = plainWords(withoutRedirectedErrors(line));
    const QStringList names = QString(line).replace(home, Platform::current().folders.home).split(signs);
    if (const auto refusal = secretAmong(names + words.value_or(QStringList()), folder))
        return *refusal;
    const Look look = lookIn(judged, words);
    if (!look)
        return look.error();
    if (*look)
        return **look;
    static const Expression quotedHome(uR"((?:^|[\s=])["']~/)");
    if (line.contains(quotedHome))
        return u"not run: in quotes, a shell doesn't take “~” for the home folder. Write \"$HOME/…\""_s;
    static const Expression deletesForGood(
        uR"((?i)(?<![\w-])(?:rm|shred|truncate|sudo)(?![\w.-])|\s-delete\b|\bgit\s.*(?:push\s.*(?:-f\b|--force)|--hard)|git clean\b)"
        uR"(|drop (?:table|database)|kubectl delete|chmod -r 777|\|\s*(?:ba|z)?sh\b)");
    judged.needsClick = line.contains(deletesForGood);
    return judged;
}

QProcessEnvironment HostCommand::minimalEnvironment()
{
    const Folders &folders = Platform::current().folders;
    const std::pair<QString, QString> variables[] = {
        {u"PATH"_s, u"/usr/bin:/bin:/usr/sbin:/sbin"_s},
        {u"HOME"_s, folders.home},
        {u"TMPDIR"_s, folders.temporary},
        {u"LANG"_s, u"C.UTF-8"_s},
        {u"LC_ALL"_s, u"C.UTF-8"_s},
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

QString HostCommand::withoutPasswords(QString output) const
{
    static const Expression gitSettings(uR"(\bgit\b.*\b(?:remote|config)\b)"),
        password(uR"((://[^\s/:@]*:)[^\s/]+(?=@))");
    return line.contains(gitSettings) ? output.replace(password, "\\1"_L1 + SecretText::blank) : output;
}
