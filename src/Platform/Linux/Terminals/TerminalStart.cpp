#include "Platform/Linux/Terminals/TerminalStart.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Children/ShellWord.h"
#include "Platform/Linux/Terminals/Patience.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"

#include <QFileInfo>
#include <QScopeGuard>
#include <QUuid>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto startingTime = 8s;
constexpr auto startedSuffix = ".pid"_L1;

namespace {

struct Program
{
    QStringView name, beforeCommand;
    QStringView desktop = {}; ///< the desktop that it belongs to
};

constexpr Program programs[] = {
    {u"x-terminal-emulator", u"-e"},
    {u"gnome-terminal", u"--window --", u"GNOME"},
    {u"konsole", u"-e", u"KDE"},
    {u"xfce4-terminal", u"-x", u"XFCE"},
    {u"ghostty", u"-e"},
    {u"kitty", u"--"},
    {u"alacritty", u"-e"},
    {u"xterm", u"-e"},
};

} // namespace

/// How each installed terminal is told to run a program: "/usr/bin/konsole -e". The user's favourite comes first.
static QList<QStringList> installedTerminals()
{
    const QString wished = qEnvironmentVariable("TERMINAL");
    const QStringList desktops = qEnvironmentVariable("XDG_CURRENT_DESKTOP").toUpper().split(u':', Qt::SkipEmptyParts);
    QList<QStringList> chosen, own, others;
    for (const Program &program : programs) {
        const bool isWished = Paths::lastComponent(wished) == program.name;
        const QString path = ChildProcess::find(isWished ? wished : program.name.toString());
        if (path.isEmpty())
            continue;
        auto &group = isWished ? chosen : desktops.contains(program.desktop) ? own : others;
        group << QStringList(path) + program.beforeCommand.toString().split(u' ');
    }
    return chosen + own + others;
}

static QString scriptFolder()
{
    const QString runtime = qEnvironmentVariable("XDG_RUNTIME_DIR");
    return QFileInfo(runtime).isDir() ? runtime : Platform::current().folders.temporary;
}

Result<TerminalStart, TerminalNotOpened> TerminalStart::run(const QString &commands)
{
    const QList<QStringList> terminals = installedTerminals();
    if (terminals.isEmpty())
        return TerminalNotOpened::NoneInstalled;

    TerminalStart start;
    start.m_script = u"%1/brillhaven-%2.sh"_s.arg(scriptFolder(), QUuid::createUuid().toString(QUuid::Id128));
    // The script first removes its own file. If `waitForProcess` has done that before, it has given up, and nothing
    // runs. The startup id was for this window only, not for programs that the user will start from there.
    const QString script = u"rm -- \"$0\" || exit\nunset DESKTOP_STARTUP_ID\n"_s + commands + u'\n';
    if (!Files::replace(start.m_script, script.toUtf8(), Files::Readers::OwnerOnly))
        return TerminalNotOpened::DidNotStart;
    for (const QStringList &terminal : terminals) {
        if (ChildProcess::startDetached(terminal.first(), terminal.mid(1) << u"/bin/sh"_s << start.m_script))
            return start;
    }
    QFile::remove(start.m_script);
    return TerminalNotOpened::DidNotStart;
}

/// An interactive login shell, since the agents are often only on the search path of its start-up files.
static QString inUsersShell(const QString &shell, QString line)
{
    line = ShellWord::quoted(u' ' + line.remove(QChar::Null)); // the blank keeps "-x" from being an option
    const QString name = Paths::lastComponent(shell);
    if (Text::isAmong(name, {u"sh", u"bash", u"dash", u"ksh", u"zsh"}))
        return ShellWord::quoted(shell) + " -l -i -c "_L1 + line;
    // Other shells quote by other rules, so `sh` reads the line for them.
    if (name == "fish"_L1)
        return ShellWord::quoted(shell) + " -l -i -c 'exec /bin/sh -c $argv[1]' "_L1 + line;
    return "/bin/sh -l -i -c "_L1 + line;
}

QString TerminalStart::asIfTyped(const QString &folder, const QString &line)
{
    const QFileInfo wished(qEnvironmentVariable("SHELL"));
    const QString shell = wished.isAbsolute() && wished.isExecutable() ? wished.filePath() : u"/bin/sh"_s;

    QStringList steps;
    if (!folder.isEmpty())
        steps << "cd -- "_L1 + ShellWord::quoted(QFileInfo(folder).absoluteFilePath());
    if (!line.isEmpty())
        steps << inUsersShell(shell, line);
    return u"echo $$ > \"$0%1\"\nset -m\ntrap : INT QUIT\n%2\nexec %3 -l"_s.arg(startedSuffix, steps.join(" && "_L1),
                                                                                ShellWord::quoted(shell));
}

std::optional<int> TerminalStart::waitForProcess(const std::function<bool()> &isStopped) const
{
    const QString started = m_script + startedSuffix;
    const auto tidy = qScopeGuard([&] { QFile::remove(started); });
    int pid = 0;
    const auto hasStarted = [&] {
        pid = Files::read(started).value_or(QByteArray()).trimmed().toInt();
        return pid > 0;
    };
    // The exit status would say nothing: some terminals answer 0 whatever became of their command.
    holdsWithin(startingTime, [&] { return hasStarted() || isStopped(); });
    if (pid == 0 && QFile::remove(m_script))
        return {};
    holdsWithin(1s, hasStarted);
    return pid;
}
