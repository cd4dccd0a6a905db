/*
 * Hands addresses, files and command lines to other programs of the desktop. Addresses and files
 * go through xdg-open, after isProgram has ruled out files that would run. Showing files in their
 * folder is a question to the file manager on the session bus, asked from a pool thread, with
 * xdg-open on the bare folders to fall back on. A command is put together as one quoted shell line
 * and goes to TerminalStart.
 */
#include "Platform/Linux/Desktop/DesktopOpener.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Children/OpeningMark.h"
#include "Platform/Children/ShellWord.h"
#include "Platform/Linux/BusQuestion.h"
#include "Platform/Linux/Terminals/TerminalStart.h"
#include "Platform/Text.h"

#include <QDBusError>
#include <QFileInfo>
#include <QMimeDatabase>
#include <QThreadPool>

using namespace Qt::StringLiterals;

static bool openWithDefaultProgram(const QString &target)
{
    return ChildProcess::startDetached(ChildProcess::find(u"xdg-open"_s), {target});
}

/// Opening this file would run it, which the user hasn't agreed to: XFCE runs a launcher's command, Java and Wine run
/// their programs. Scripts come up in an editor.
static bool isProgram(const QFileInfo &file)
{
    const QMimeType type = QMimeDatabase().mimeTypeForFile(file);
    // A shell script counts as an executable and as plain text, so it is no program here. A
    // launcher is plain text as well, which is why its type is tested without regard to this.
    const bool isScript = type.inherits(u"text/plain"_s);
    return type.inherits(u"application/x-desktop"_s) || (type.inherits(u"application/x-executable"_s) && !isScript)
        || Text::isAmong(type.name(),
                         {u"application/x-java-archive", u"application/x-java-jnlp-file", u"application/x-msi",
                          u"application/x-ms-dos-executable", u"application/vnd.microsoft.portable-executable",
                          u"application/x-ms-shortcut"});
}

bool DesktopOpener::open(const QUrl &url)
{
    if (url.isLocalFile()) {
        const QFileInfo file(url.toLocalFile());
        // An absolute path begins with a slash, so xdg-open can't take a file name such as "-x"
        // for an option.
        return file.exists() && !isProgram(file) && openWithDefaultProgram(file.absoluteFilePath());
    }
    const bool isMacSettingsPage = url.scheme() == "x-apple.systempreferences"_L1; // it would end up in the browser
    return url.isValid() && !url.isRelative() && !isMacSettingsPage
        && openWithDefaultProgram(url.toString(QUrl::FullyEncoded));
}

bool DesktopOpener::reveal(const QStringList &paths)
{
    QStringList items, folders;
    for (const QString &path : paths) {
        const QFileInfo file(path);
        // Only the folder has to exist: a file that is gone still leads the user to where it was.
        if (!file.dir().exists())
            continue;
        items << QUrl::fromLocalFile(file.absoluteFilePath()).toString(QUrl::FullyEncoded);
        folders << file.absolutePath();
    }
    folders.removeDuplicates();
    const QString opener = ChildProcess::find(u"xdg-open"_s);
    // Without xdg-open there would be nothing to fall back on, so the file manager isn't asked
    // either.
    if (items.isEmpty() || opener.isEmpty())
        return false;

    // The answer may take long, so a pool thread waits for it, with its own copies of the lists.
    // The caller's true only means that the request is on its way.
    QThreadPool::globalInstance()->start([=] {
        const QString manager = u"org.freedesktop.FileManager1"_s;
        const BusQuestion show{
            manager, u"/org/freedesktop/FileManager1"_s, manager, u"ShowItems"_s, {items, OpeningMark::make()}};
        const QDBusError failure(show.reply(QDBusConnection::sessionBus()));
        if (!failure.isValid() || failure.type() == QDBusError::NoReply) // the file manager is still starting
            return;
        for (const QString &folder : folders) // not every file manager can select
            ChildProcess::startDetached(opener, {folder});
    });
    return true;
}

bool DesktopOpener::runInTerminal(const QString &program, const QStringList &arguments)
{
    // With exec the shell gives its place to the command, so no shell remains once the program
    // ends.
    QString line = u"exec env -- "_s + ShellWord::quoted(program);
    for (const QString &argument : arguments)
        line += u' ' + ShellWord::quoted(argument);
    return bool(TerminalStart::run(line));
}
