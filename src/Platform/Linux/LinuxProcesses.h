/*
 * One object serves three facilities, all keyed by process id: the processes, their environments
 * and their surroundings. Apart from terminate(), the methods only read. They need no order of
 * calls, and a vanished process gives an empty, absent or false answer.
 */
#pragma once

#include "Platform/Facilities/ProcessEnvironments.h"
#include "Platform/Facilities/ProcessSurroundings.h"
#include "Platform/Facilities/Processes.h"

class LinuxProcesses : public Processes, public ProcessEnvironments, public ProcessSurroundings
{
public:
    QList<int> all() const override;
    QString executable(int id) const override;
    std::optional<QStringList> arguments(int id) const override;
    QString folder(int id) const override;
    std::optional<QProcessEnvironment> environment(int id, const QStringList &names) const override;
    std::optional<Status> status(int id) const override;
    bool isAlive(int id) const override;
    bool showsTerminal(int id) const override;
    bool terminate(int id) override;
};
