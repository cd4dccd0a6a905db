#include "Platform/Linux/Desktop/DesktopOpener.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Children/OpeningMark.h"
#include "Platform/Children/ShellWord.h"
#include "Platform/Linux/BusQuestion.h"
#include "Platform/Linux/Terminals/TerminalStart.h"

#include <QDBusError>
#include <QFileInfo>
#include <QThreadPool>

using namespace Qt::StringLiterals;

static bool openWithDefaultProgram(const QString &target)
{
    return ChildProcess::startDetached(ChildProcess::find(u"xdg-open"_s), {target});
}

bool DesktopOpener::open(const QUrl &url)
{
    if (url.isLocalFile()) {
        const QFileInfo file(url.toLocalFile());
        // XFCE runs a launcher, whatever its command is: nobody who opens a file has agreed to that.
        const bool isLauncher = file.suffix().toLower() == "desktop"_L1 && !file.isDir();
        return file.exists() && !isLauncher && openWithDefaultProgram(file.absoluteFilePath());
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
        if (!file.dir().exists())
            continue;
        items << QUrl::fromLocalFile(file.absoluteFilePath()).toString(QUrl::FullyEncoded);
        folders << file.absolutePath();
    }
    folders.removeDuplicates();
    const QString opener = ChildProcess::find(u"xdg-open"_s);
    if (items.isEmpty() || opener.isEmpty())
        return false;

    QThreadPool::globalInstance()->start([=] {
        const QString manager = u"org.freedesktop.FileManager1"_s;
        const BusQuestion show{
            manager, u"/org/freedesktop/FileManager1"_s, manager, u"ShowItems"_s, {items, OpeningMark::make()}};
        const QDBusError failure(show.reply(QDBusConnection::sessionBus()));
        if (!failure.isValid() || failure.type() == QDBusError::NoReply) // it is still starting
            return;
        for (const QString &folder : folders) // not every file manager can select
            ChildProcess::startDetached(opener, {folder});
    });
    return true;
}

bool DesktopOpener::runInTerminal(const QString &program, const QStringList &arguments)
{
    QString line = u"exec env -- "_s + ShellWord::quoted(program);
    for (const QString &argument : arguments)
        line += u' ' + ShellWord::quoted(argument);
    return bool(TerminalStart::run(line));
}
