/*
 * Runs a program to its end and sorts the outcome into output or a sentence about the failure.
 */
#include "Hands/CliHand.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// Only so that a program that hangs does not keep the chat busy for good.
constexpr auto longestRun = 30min;

QCoro::Task<CliHand::ProcResult> CliHand::runProcess(ChildProcess::Command command, std::stop_token stop)
{
    // This replaces whatever limit the caller has set.
    command.limit = longestRun;
    const auto finished = co_await ChildProcess::run(command, stop);
    if (!finished)
        co_return finished.error().sentence;

    const QString output = Text::fromUtf8(finished->output).value_or(QString());
    const QString errors = Text::fromUtf8(finished->errors).value_or(QString());
    if (finished->exitCode == 0)
        co_return Output{output};
    // Exit code 2 with output "a" and errors "b" gives "a", a line break and "b" with status 2;
    // with neither, the error is "exit 2".
    if (!output.isEmpty())
        co_return Output{errors.isEmpty() ? output : output + u'\n' + errors, finished->exitCode};
    co_return errors.isEmpty() ? u"exit %1"_s.arg(finished->exitCode) : errors;
}
