#pragma once

#include <QStringList>
#include <QUrl>

/// Opens things in the user's other programs, which outlive Brillhaven. False means that none was started.
class Opener
{
public:
    virtual ~Opener() = default;

    /// An address or a file, with its default program.
    virtual bool open(const QUrl &) { return false; }
    /// Shows files in the file manager.
    virtual bool reveal(const QStringList & /*paths*/) { return false; }
    /// Runs a program in a new terminal window. No shell reads the arguments.
    virtual bool runInTerminal(const QString & /*program*/, const QStringList & /*arguments*/) { return false; }
};
