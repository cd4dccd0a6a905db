/*
 * Records URLs, revealed paths and terminal commands in separate lists and launches nothing; one
 * flag decides the answer to all three kinds of request.
 */
#pragma once

#include "Platform/Facilities/Opener.h"

/// Notes what it is asked for, also while it refuses.
class FakeOpener : public Opener
{
public:
    bool succeeds = true;
    QList<QUrl> opened;
    QStringList revealed;
    QList<QStringList> terminalCommands;

    bool open(const QUrl &url) override
    {
        opened << url;
        return succeeds;
    }
    bool reveal(const QStringList &paths) override
    {
        revealed << paths;
        return succeeds;
    }
    bool runInTerminal(const QString &program, const QStringList &arguments) override
    {
        // The program comes first: "ls" with "-l" is noted as the list "ls", "-l".
        terminalCommands << QStringList(program) + arguments;
        return succeeds;
    }
};
