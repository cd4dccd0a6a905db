#pragma once

#include "Platform/Children/ChildProcess.h"

#include <QCoroTask>
#include <QStringList>

#include <stop_token>

/// Command-line programs, as skills run them.
namespace CliHand {

struct Output
{
    QString text;
    int status = 0; ///< a program that fails but says something still has output
};
/// The output, or a sentence that says what went wrong.
using ProcResult = Result<Output, QString>;

[[nodiscard]] QCoro::Task<ProcResult> runProcess(ChildProcess::Command command, std::stop_token stop = {});

} // namespace CliHand
