#pragma once

#include "Platform/Result.h"

#include <QByteArray>
#include <QCoroTask>
#include <QProcessEnvironment>
#include <QStringList>

#include <chrono>
#include <csignal>
#include <stop_token>

/// Programs that are started, run to their end and answer with what they wrote.
namespace ChildProcess {

constexpr std::chrono::milliseconds noLimit = std::chrono::years(50);

struct Command
{
    QString program; ///< the whole path, see `find`
    QStringList arguments; ///< reach the program as they are: no shell reads them
    QString folder = {}; ///< empty: the current folder
    /// All that the program gets: add to Brillhaven's own, or begin with an empty one.
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    QByteArray input = {};
    std::chrono::milliseconds limit = std::chrono::seconds(10);
    int endSignal = SIGTERM; ///< asks it to end; an interactive shell ignores this one and goes on with its line
    qsizetype keptOutput = 16 << 20; ///< bytes of each output; the rest is dropped
    bool keepsEnd = false; ///< of a longer output, in place of its beginning
    bool mergesErrors = false; ///< errors stand in the output, in the order written
    // Open files in place of `input` and of the output that is kept. They must stay open until the program has ended.
    int inputFile = -1;
    int outputFile = -1;
};

struct Finished
{
    int exitCode = 0; ///< as a shell counts: 128 and the signal, if one ended the program
    QByteArray output;
    QByteArray errors;
};

struct Failure
{
    enum Kind { NotStarted, TimedOut, Cancelled };
    Kind kind;
    QString sentence;
    QByteArray output = {}; ///< until then
};

using Outcome = Result<Finished, Failure>;

/// The program leads a process group of its own. At the limit, on `stop` and when Brillhaven ends, all of that group is
/// asked to end, and soon killed. What the program itself leaves running when it ends goes on; nobody gets what that
/// still writes.
[[nodiscard]] QCoro::Task<Outcome> run(Command command, std::stop_token stop = {});

/// `run` for code that has a thread to itself. Only the limit and `stop` end the program early.
Outcome runBlocking(const Command &command, std::stop_token stop = {});

/// Starts a program that outlives Brillhaven, in the home folder and without input and outputs. False if that fails.
bool startDetached(const QString &program, const QStringList &arguments);

/// The path of a program on the search path, else in one of `userFolders`; empty if there is none.
QString find(const QString &name);

/// Where users have programs that their terminals find, but a desktop session often does not.
QStringList userFolders();

} // namespace ChildProcess
