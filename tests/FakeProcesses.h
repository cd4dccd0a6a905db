/*
 * One map from process id to made-up details serves three interfaces at once, so the answers about
 * an id agree with each other. A test edits the map directly, and terminating a process takes it
 * out. Ids not in the map yield empty values.
 */
#pragma once

#include "Platform/Facilities/ProcessEnvironments.h"
#include "Platform/Facilities/ProcessSurroundings.h"
#include "Platform/Facilities/Processes.h"

#include <QMap>

/// Processes that a test makes up: `processes->running[42] = {.executable = u"/usr/bin/node"_s};`
class FakeProcesses : public Processes, public ProcessEnvironments, public ProcessSurroundings
{
public:
    struct Process
    {
        QString executable;
        // Unset is what an unknown id gives too; an empty list means a process that was started
        // without arguments.
        std::optional<QStringList> arguments;
        QString folder;
        Status status;
        std::optional<QProcessEnvironment> environment;
        bool showsTerminal = false;
    };
    QMap<int, Process> running;
    QList<int> terminated;

    // The map is sorted, so ids come in ascending order.
    QList<int> all() const override { return running.keys(); }
    QString executable(int id) const override { return running.value(id).executable; }
    std::optional<QStringList> arguments(int id) const override { return running.value(id).arguments; }
    QString folder(int id) const override { return running.value(id).folder; }
    std::optional<QProcessEnvironment> environment(int id, const QStringList &) const override
    {
        return running.value(id).environment;
    }
    std::optional<Status> status(int id) const override
    {
        // Without the check an unknown id would get a default status instead of none.
        return isAlive(id) ? std::optional(running.value(id).status) : std::nullopt;
    }
    bool isAlive(int id) const override { return running.contains(id); }
    bool showsTerminal(int id) const override { return running.value(id).showsTerminal; }
    bool terminate(int id) override
    {
        // Noted even if the id is unknown, in which case the result is false. A known process is
        // gone at once, so isAlive() is false right after.
        terminated << id;
        return running.remove(id);
    }
};
