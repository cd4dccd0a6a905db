/*
 * Hands files, addresses and commands to other programs of the desktop. Files and addresses go to
 * xdg-open, and a command goes to the first terminal that starts. Success means only that a
 * program was started.
 */
#include "Platform/Linux/DesktopOpener.h"

#include "Platform/ChildProcess.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

static bool openWithDefaultProgram(const QString &target)
{
    return ChildProcess::startDetached(ChildProcess::find(u"xdg-open"_s), {target});
}

bool DesktopOpener::open(const QUrl &url)
{
    if (url.isLocalFile()) {
        const QFileInfo file(url.toLocalFile());
        // Checked here, since xdg-open would start for a missing file too and the caller would
        // hear of success.
        return file.exists() && openWithDefaultProgram(file.absoluteFilePath());
    }
    const bool isMacSettingsPage = url.scheme() == "x-apple.systempreferences"_L1; // it would end up in the browser
    return url.isValid() && !url.isRelative() && !isMacSettingsPage
        && openWithDefaultProgram(url.toString(QUrl::FullyEncoded));
}

bool DesktopOpener::reveal(const QStringList &paths)
{
    // Paths /a/x, /a/y and /b/z open the folders /a and /b, each once.
    QStringList folders;
    for (const QString &path : paths)
        folders << QFileInfo(path).absolutePath();
    folders.removeDuplicates();
    // Counts instead of using any_of, which would stop at the first folder that opens.
    return std::ranges::count_if(folders, [this](const QString &folder) { return open(QUrl::fromLocalFile(folder)); })
        > 0;
}

bool DesktopOpener::runInTerminal(const QString &program, const QStringList &arguments)
{
    const struct
    {
        QString name, beforeCommand;
    } terminals[] = {
        {u"x-terminal-emulator"_s, u"-e"_s}, {u"gnome-terminal"_s, u"--"_s}, {u"konsole"_s, u"-e"_s},
        {u"xfce4-terminal"_s, u"-x"_s},      {u"ghostty"_s, u"-e"_s},        {u"kitty"_s, u"--"_s},
        {u"alacritty"_s, u"-e"_s},           {u"xterm"_s, u"-e"_s},
    };
    // Stops at the first success, so the order of the list is the order of preference.
    return std::ranges::any_of(terminals, [&](const auto &terminal) {
        // Through `env`, since some terminals hand a command of one word to a shell.
        return ChildProcess::startDetached(ChildProcess::find(terminal.name),
                                           QStringList{terminal.beforeCommand, u"env"_s, program} + arguments);
    });
}
