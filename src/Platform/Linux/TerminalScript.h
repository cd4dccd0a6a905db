#pragma once

#include "Platform/Linux/LinuxProcesses.h"

#include <QUuid>

#include <algorithm>

/// What a terminal that we open is given to run. It tells that terminal from those of the user.
namespace TerminalScript {

inline constexpr QLatin1StringView nameStart("/brillhaven-");
inline constexpr QLatin1StringView nameEnd(".sh");

inline QString newPath(const QString &folder)
{
    return folder + nameStart + QUuid::createUuid().toString(QUuid::Id128) + nameEnd;
}

/// By the program itself, or in one of its windows.
inline bool isRunBy(int program)
{
    const LinuxProcesses processes;
    const auto isScript = [](const QString &argument) {
        return argument.contains(nameStart) && argument.endsWith(nameEnd);
    };
    const QList<int> all = processes.all();
    return program && std::ranges::any_of(all, [&](int id) {
               const auto status = id == program ? std::nullopt : processes.status(id);
               return (id == program || (status && status->parent == program))
                   && std::ranges::any_of(processes.arguments(id).value_or(QStringList()), isScript);
           });
}

} // namespace TerminalScript
