/*
 * Reads one known application from a JSON row and finds the command that starts it here. Desktop
 * entries are tried before the plain commands, and the first program that is found wins. If
 * neither list yields one, the command is empty.
 */
#include "Platform/Linux/KnownApplication.h"

#include "Platform/ChildProcess.h"
#include "Platform/Json.h"

#include <QFile>
#include <QProcess>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

// Takes the first "Exec=" line, which belongs to the program itself and not to one of its extra
// actions. "Exec=app --new %U" gives "app" and "--new".
static QStringList commandOfEntry(const QString &name)
{
    const QString path = QStandardPaths::locate(QStandardPaths::ApplicationsLocation, name + ".desktop"_L1);
    QFile entry(path);
    if (path.isEmpty() || !entry.open(QIODevice::ReadOnly))
        return {};
    while (!entry.atEnd()) {
        const QString line = QString::fromUtf8(entry.readLine());
        if (!line.startsWith("Exec="_L1))
            continue;
        QStringList command = QProcess::splitCommand(line.section(u'=', 1));
        command.removeIf([](const QString &word) { return word.startsWith(u'%'); }); // places for files to open
        return command;
    }
    return {};
}

std::optional<KnownApplication> KnownApplication::fromJson(const QJsonObject &row)
{
    KnownApplication known;
    if (!Json::read(row, "id"_L1, known.bundleIdentifier, "name"_L1, known.name, "executables"_L1, known.executables,
                    "commands"_L1, known.commands, "desktopEntries"_L1, known.desktopEntries))
        return {};
    return known;
}

QStringList KnownApplication::startCommand() const
{
    for (const QString &entry : desktopEntries) {
        const QStringList command = commandOfEntry(entry);
        // The found path replaces the entry's first word, and its other arguments stay.
        if (const QString program = ChildProcess::find(command.value(0)); !program.isEmpty())
            return QStringList(program) + command.mid(1);
    }
    for (const QString &command : commands) {
        if (const QString program = ChildProcess::find(command); !program.isEmpty())
            return {program};
    }
    return {};
}
