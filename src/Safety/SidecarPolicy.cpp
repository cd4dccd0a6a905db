#include "Safety/SidecarPolicy.h"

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

static const Expression oneOption(uR"(\A(?:--?[a-z]+)?\z)"); // "-h"
static const Expression ownName(uR"(\A(?:-[fIis])?\z)"); // "hostname x" would rename the machine
// "which node && node --version", which the user's own shell runs: it finds all of his programs. Many scripts take "-v"
// for something else, and begin their work.
static const Expression aboutPrograms(
    uR"(\A(?:(?:which(?: -a)?(?: [\w+][\w.+-]*)+|[\w+][\w.+-]* --version)(?: 2>(?:&1| ?/dev/null))?(?:\z| ?(?:;|&&) ?(?!\z)))+\z)");
// "-ltnp" and "ps -a": with other arguments, these programs end connections and containers, and read and write files.
// A word with a letter and a dot is a name, for which "ss" would ask its owner's server.
static const Expression sockets(
    uR"(\A(?:(?:[^-\s.][^\s.]*|[^-\s\pL][^\s\pL]*|-[tulnpaH46]+|--(?:tcp|udp|listening|numeric|processes|all))(?: |\z))*\z)");
static const Expression containers(
    uR"(\A(?:ps|images|compose ps|(?:container|image|volume|network|compose) ls)(?: (?:-[aqs]+|--all|--quiet|--size))*\z)");
// These change what is heard, and nothing else. "playerctl open" would load an address.
static const Expression players(
    uR"(\A(?:(?:-a|--all-players|(?:-p |--player=)[\w.]+) )?(?:play|pause|play-pause|stop|next|previous|status|metadata(?: \w+)?|-l)\z)");
static const Expression volume(
    uR"(\A[gs]et-sink-(?:volume|mute) @DEFAULT_SINK@(?: (?:[-+]?[0-9]{1,2}%|100%|[01]|toggle))?\z)");
static const Expression windows(uR"(\A(?:(?:-[^\sc]*|[^-\s]\S*)(?: |\z))+\z)"); // "-c" closes one
// By the desktops' conventions, these keys move the view, turn to a tab, open a search or the dialog that prints,
// reload, or fill the screen. Those that zoom are none of them: in Writer, "ctrl+minus" puts a hyphen in place of what
// is selected.
static const Expression viewing(
    uR"(\A(?:key(?: (?:(?:ctrl\+)?(?:Prior|Next|Page_Up|Page_Down|Home|End)|ctrl\+(?:shift\+)?Tab|ctrl\+[fp]|F5|F11))+|(?:getactivewindow|search --onlyvisible --name [^-\s]\S*) windowminimize)\z)");
// The user's shell runs both, so nothing in here may mean something to it.
static const Expression windowFirst(
    uR"(\Awmctrl -a (?:[\w.-]+|"[^"$`\\!\n]+"|'[^'\n]+') && (?=xdotool key [\w+ ]+\z))");

static const Expression leavingOutErrors(uR"(\s2>\s?/dev/null\s*\z)"); // which brains write by habit
// Behind a "|". With other options or another word, these read and write files.
static const Expression filters(
    uR"(\A(?:wc(?: -[lwcm]+)*|(?:head|tail)(?: -(?:n ?)?[0-9]+)?|sort(?: -k [0-9][0-9,nrh]*| -[bdfghnruVk0-9,]+)*|uniq(?: -[cdiu]+)*|grep(?: -[ivncwxEF]+)*)\z)");

struct HostProgram
{
    QStringView path;
    const Expression *form = nullptr; ///< of all its arguments
};

constexpr HostProgram hostBashPrograms[] = {{u"/bin/ls"},
                                            {u"/bin/pwd"},
                                            {u"/usr/bin/whoami"},
                                            {u"/bin/date"},
                                            {u"/usr/bin/uname"},
                                            {GuardedGit::program},
                                            {u"/bin/echo"},
                                            {u"/usr/bin/wc"},
                                            {u"/usr/bin/head"},
                                            {u"/usr/bin/tail"},
                                            {u"/bin/mkdir"},
                                            {u"/bin/sleep"},
                                            {u"/bin/cat"},
                                            {u"/bin/df"},
                                            {u"/bin/ps"},
                                            {u"/usr/bin/du"},
                                            {u"/usr/bin/file"},
                                            {u"/usr/bin/find"},
                                            {u"/bin/grep"},
                                            {u"/usr/bin/rg"},
                                            {u"/usr/bin/stat"},
                                            {u"/usr/bin/ss", &sockets},
                                            {u"/usr/bin/docker", &containers},
                                            {u"/usr/bin/podman", &containers},
                                            {u"/usr/bin/playerctl", &players},
                                            {u"/usr/bin/pactl", &volume},
                                            {u"/usr/bin/wmctrl", &windows},
                                            {u"/usr/bin/xdotool", &viewing},
                                            {u"/usr/bin/free", &oneOption},
                                            {u"/usr/bin/uptime", &oneOption},
                                            {u"/usr/bin/nproc", &oneOption},
                                            {u"/usr/bin/lscpu", &oneOption},
                                            {u"/usr/bin/lsblk", &oneOption},
                                            {u"/usr/bin/id", &oneOption},
                                            {u"/usr/bin/hostname", &ownName}};

static const HostProgram *programCalled(const QString &name)
{
    const auto *program = std::ranges::find_if(hostBashPrograms, [&name](const HostProgram &each) {
        return each.path.sliced(each.path.lastIndexOf(u'/') + 1) == name;
    });
    return program == std::end(hostBashPrograms) ? nullptr : program;
}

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

/// The GNU programs have options that print a file's lines in their complaints, or set the clock. Long options may be
/// cut short, short ones glued together.
static bool hasForbiddenOption(const QString &program, const QStringList &arguments)
{
    static const Expression ofDate(uR"(\A(?:--f|--s|-[^-dIr]*[fs]|[0-9]{8}))"); // "--set", "-us", "12291800"
    static const Expression ofWcAndDu(uR"(\A--f)"); // "--files0-from"
    static const Expression ofFile(uR"(\A(?:--[cfm]|-[^-]*[Cfm]))"); // "--magic-file", "-bf"
    static const Expression ofTail(uR"(\A(?:--b|[-+][^-]*c))"); // may cut off what a password is called
    // All else runs programs, deletes, or reads and writes other files. "-7" is a number of days.
    static const Expression byLooks(
        uR"(\A(?:[^-]|-(?:i?name|i?path|type|m(?:ax|in)depth|mtime|mmin|size|newermt|empty|not|prune|or?|printf?|[0-9]+[a-zA-Z]?)\z))");
    if (program == "find"_L1)
        return arguments.filter(byLooks).size() < arguments.size();
    if (Text::isAmong(program, {u"wc", u"du"}))
        return !arguments.filter(ofWcAndDu).isEmpty();
    if (program == "file"_L1)
        return !arguments.filter(ofFile).isEmpty();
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

static SidecarPolicy::HostArgvDecision refused(const QString &reason)
{
    return SidecarPolicy::HostArgvRefusal{reason};
}

static SidecarPolicy::HostArgvDecision refusedForSecret(const QString &reason)
{
    return SidecarPolicy::HostArgvRefusal{.reason = reason, .isForSecret = true};
}

static SidecarPolicy::HostArgvDecision gitCommand(const QStringList &arguments, const QString &cwd)
{
    const auto git = GuardedGit::in(cwd, SidecarPolicy::minimalChildEnvironment());
    if (!git)
        return refused(u"git include drivers could not be neutralized"_s);
    if (const auto refusal = deniedPath(arguments, cwd))
        return refusedForSecret(*refusal);

    const ChildProcess::Command command = git->command(HostGitArgv::words(arguments));
    SidecarPolicy::HostArgvCommand allowed{command.program, command.arguments, command.environment};
    if (cwd.isEmpty())
        return allowed;
    if (const auto refusal = HostGitArgv::gitFolderRejection(*git))
        return refusedForSecret(*refusal);
    const bool printsPatches = HostGitArgv::printsPatches(arguments);
    const bool printsFile = arguments.first().toLower() == "blame"_L1;
    if (!printsPatches && !printsFile)
        return allowed;
    const auto top = HostGitArgv::workTree(*git);
    if (!top || (printsFile && !pathIsInside(realPath(cwd), *top))) // else its names would be those of other files
        return refused(u"git work tree unknown"_s);
    if (printsFile)
        return allowed;
    allowed.patchRoot = top;
    if (const auto refusal = HostGitArgv::comparisonRejection(arguments, *git, *allowed.patchRoot))
        return refused(*refusal);
    return allowed;
}

/// Of "ps | grep 'a|b'" the two programs. What can't be read by itself goes on.
static QStringList partsOf(const QString &line)
{
    QStringList parts;
    bool isOpen = false;
    for (const QString &piece : line.split(u'|')) {
        if (isOpen)
            parts.last() += u'|' + piece;
        else
            parts << piece;
        isOpen = piece.endsWith(u'\\') || !HostWords::of(QString(parts.last()).remove(leavingOutErrors));
    }
    return parts;
}

static bool isFilter(const QString &part)
{
    const auto read = HostWords::of(part);
    QStringList words = read ? HostWords::texts(*read) : QStringList();
    if (words.value(0) == "grep"_L1 && (words.size() < 2 || words.takeLast().startsWith(u'-'))) // what it looks for
        return false;
    return words.join(u' ').contains(filters);
}

bool SidecarPolicy::needsShell(const QString &command)
{
    if (command.contains(QChar::Null)) // a shell would get only what stands before it
        return false;
    if (command.trimmed().contains(aboutPrograms))
        return false;
    if (const QString line = command.trimmed(); line.contains(windowFirst))
        return needsShell(QString(line).remove(windowFirst));
    const QString program = command.simplified().section(u' ', 0, 0).toLower();
    const HostProgram *known = programCalled(program);
    if (!known)
        return !program.isEmpty();
    static const Expression inFolders(uR"(\A\s*(?:rg|.*\s(?:-\w*[rR]\w*|--recursive)\b))");
    if (Text::isAmong(program, {u"grep", u"rg"})) // a tool of its own searches those, and passes over secret files
        return !command.contains(inFolders);
    QStringList parts = partsOf(command.trimmed().remove(leavingOutErrors));
    const auto words = HostWords::of(parts.takeFirst().remove(leavingOutErrors));
    if (!words || !std::ranges::all_of(parts, isFilter)) // "cat a | jq ."
        return true;
    const QStringList arguments = HostWords::texts(words->sliced(1));
    // A pipe would hide what git complains of, and that "ps" shows no arguments here.
    if (!parts.isEmpty() && Text::isAmong(program, {u"git", u"ps"}))
        return true;
    if (program == "git"_L1)
        return HostGitArgv::rejection(arguments).has_value();
    return known->form ? !arguments.join(u' ').contains(*known->form) : hasForbiddenOption(program, arguments);
}

/// The words as a shell reads them back.
static QString quoted(QStringList words)
{
    words.replaceInStrings(u"'"_s, uR"('\'')"_s);
    return u'\'' + words.join("' '"_L1) + u'\'';
}

static SidecarPolicy::HostArgvDecision pipeline(const QStringList &parts, const QString &cwd)
{
    const auto look = SidecarPolicy::parseHostArgv(parts.first(), cwd);
    if (!look)
        return look;
    if (look->isForUsersShell || look->executable == GuardedGit::program) // what git complains of is screened
        return refused(u"its output can't be piped"_s);
    QStringList programs{quoted(QStringList{look->executable} + look->arguments)};
    for (const QString &part : parts.sliced(1)) {
        if (!isFilter(part))
            return refused(u"only a plain wc, head, tail, sort, uniq or grep may follow a |"_s);
        programs << quoted(HostWords::texts(*HostWords::of(part)));
    }
    const QString script = programs.join(" | "_L1) + " || [ $? = 1 ]"_L1; // that grep finds nothing is no failure
    return SidecarPolicy::HostArgvCommand{u"/bin/sh"_s, {u"-c"_s, script}, look->environment};
}

std::optional<QString> SidecarPolicy::secretNamedIn(const QString &command, const QString &cwd)
{
    static const Expression signs(uR"([\s"'`;|&<>(){}=]+)");
    static const Expression pattern(uR"([^/]*[*?\[].*)"); // of "~/.ssh/*" the folder counts
    QStringList names = command.split(signs, Qt::SkipEmptyParts).replaceInStrings(pattern, QString());
    names.removeIf([&cwd](const QString &name) {
        return name == "/dev/null"_L1 || !QFileInfo::exists(joined(cwd, expand(name)));
    });
    return deniedPath(names << cwd, cwd);
}

SidecarPolicy::HostArgvDecision SidecarPolicy::parseHostArgv(const QString &command, const QString &cwd)
{
    const QString line = command.trimmed().remove(leavingOutErrors);
    if (line.isEmpty())
        return refused(u"empty command"_s);
    if (line.contains(aboutPrograms) || (line.contains(windowFirst) && !needsShell(line)))
        return HostArgvCommand{.isForUsersShell = true};
    // A program's argument ends at a zero, and no expression matches in broken text: either would blind the checks.
    if (line.contains(QChar::Null) || !line.isValidUtf16())
        return refused(u"command is not text"_s);
    if (const QStringList parts = partsOf(line); parts.size() > 1)
        return pipeline(parts, cwd);
    const auto words = HostWords::of(line);
    if (!words)
        return refused(words.error());

    const QList<HostWords::Word> others = words->sliced(1);
    QStringList arguments = HostWords::texts(others);
    const QString program = words->first().text.toLower();
    if (program.contains(u'/') || program.startsWith(u'.'))
        return refused(u"program path not allowed"_s);
    const HostProgram *known = programCalled(program);
    if (!known)
        return refused(u"program not allowlisted"_s);
    const QString executable = known->path.toString();

    // A whole path is the very folder that the program will stand in, also with a blank at its end.
    const QString folder = cwd.startsWith(u'/') ? cwd : expand(cwd);
    if (program == "git"_L1) {
        const auto refusal = HostGitArgv::rejection(arguments);
        return refusal ? refused(*refusal) : gitCommand(arguments, folder);
    }
    if (Text::isAmong(program, {u"grep", u"rg"}))
        return refused(u"the tool “grep” searches files at once"_s); // and passes over secret ones
    if (program == "ps"_L1) {
        const auto list = processList(arguments);
        return list ? HostArgvDecision(HostArgvCommand{executable, *list, minimalChildEnvironment()})
                    : refused(u"ps lists names only"_s);
    }
    if (known->form) {
        const QString all = arguments.join(u' ');
        if (!all.contains(*known->form))
            return refused(program + " only lists"_L1);
        // What the form has read as two words must not reach the program as one, except for a window's title.
        if (known->form != &windows)
            arguments = all.split(u' ', Qt::SkipEmptyParts);
        return HostArgvCommand{executable, arguments, minimalChildEnvironment()};
    }
    const auto files = HostWords::withFiles(others, folder);
    if (!files)
        return refused(u"too many files"_s);
    arguments = *files;
    if (hasForbiddenOption(program, arguments))
        return refused(program + " option not allowed"_L1);
    if (program == "mkdir"_L1 && !makesFoldersInside(arguments, folder))
        return refused(u"mkdir outside workspace"_s);
    if (const auto refusal = deniedPath(arguments, folder))
        return refusedForSecret(*refusal);
    return HostArgvCommand{executable, arguments, minimalChildEnvironment()};
}

QProcessEnvironment SidecarPolicy::minimalChildEnvironment()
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
    // Players and windows are asked there.
    for (const char *const name : {"XDG_RUNTIME_DIR", "DBUS_SESSION_BUS_ADDRESS", "DISPLAY", "XAUTHORITY"}) {
        if (qEnvironmentVariableIsSet(name))
            environment.insert(QString::fromLatin1(name), qEnvironmentVariable(name));
    }
    return environment;
}

TurnAnswer SidecarPolicy::deepRunAnswer()
{
    return {u"That is work for a coding agent, and I haven't handed it to one. Tell me who should get it, as in “tell "
            "Claude in lantern to fix the failing test”."_s,
            u"That's work for a coding agent, and I haven't handed it to one. Tell me who should get it."_s};
}

QString SidecarPolicy::refuseDeepRun(const QString &taskPreview)
{
    const QString task = Text::first(taskPreview.trimmed(), 80);
    return u"use a live agent window.\n"
           "Brillhaven does small work in the island. Multi-step coding belongs in Grok / Claude / Cursor / Codex.\n"
           "Call `continue_session` (or `open_grok` / `open_agent` if none is live).\n"_s
        + (task.isEmpty() ? QString() : "Task: "_L1 + task);
}

QString SidecarPolicy::refuseHeavyBash(const HostArgvRefusal &refusal)
{
    if (refusal.isForSecret)
        return refusal.reason;
    return u"not run: %1. Write a command that only looks plainly, as your description of bash says. What can't be "
           "written so runs as `sh -c '…'` once the user has said Yes."_s.arg(refusal.reason);
}
