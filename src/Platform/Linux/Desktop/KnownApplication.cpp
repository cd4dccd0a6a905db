#include "Platform/Linux/Desktop/KnownApplication.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Json.h"

using namespace Qt::StringLiterals;

std::optional<KnownApplication> KnownApplication::fromJson(const QJsonObject &row)
{
    KnownApplication known;
    if (!Json::read(row, "id"_L1, known.bundleIdentifier, "name"_L1, known.name, "executables"_L1, known.executables,
                    "commands"_L1, known.commands, "desktopEntries"_L1, known.desktopEntries))
        return {};
    return known;
}

DesktopEntry KnownApplication::entry() const
{
    for (const QString &id : desktopEntries) {
        if (const auto entry = DesktopEntry::of(id); entry && !entry->startCommand().isEmpty())
            return *entry;
    }
    return {};
}

QStringList KnownApplication::startCommand() const
{
    if (const QStringList command = entry().startCommand(); !command.isEmpty())
        return command;
    for (const QString &command : commands) {
        if (const QString program = ChildProcess::find(command); !program.isEmpty())
            return {program};
    }
    return {};
}
