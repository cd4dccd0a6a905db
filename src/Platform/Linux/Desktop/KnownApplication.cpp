/*
 * Reads a program's record from a row of JSON and works out from its lists how to start it here.
 */
#include "Platform/Linux/Desktop/KnownApplication.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Json.h"
#include "Platform/Linux/Desktop/DesktopEntry.h"

using namespace Qt::StringLiterals;

std::optional<KnownApplication> KnownApplication::fromJson(const QJsonObject &row)
{
    KnownApplication known;
    // `bundlePath` isn't read from the row and stays empty.
    if (!Json::read(row, "id"_L1, known.bundleIdentifier, "name"_L1, known.name, "executables"_L1, known.executables,
                    "commands"_L1, known.commands, "desktopEntries"_L1, known.desktopEntries))
        return {};
    return known;
}

QStringList KnownApplication::startCommand() const
{
    // The order decides: the first desktop entry with a command wins, and plain commands are
    // searched only if no entry has one.
    for (const QString &id : desktopEntries) {
        if (const QStringList command = DesktopEntry::of(id).value_or(DesktopEntry()).startCommand();
            !command.isEmpty())
            return command;
    }
    for (const QString &command : commands) {
        if (const QString program = ChildProcess::find(command); !program.isEmpty())
            return {program};
    }
    return {};
}
