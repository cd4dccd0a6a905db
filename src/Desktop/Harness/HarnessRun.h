#pragma once

#include "Platform/Result.h"

#include <QCoroTask>
#include <QProcessEnvironment>

#include <chrono>
#include <stop_token>

/// A harness is a program that runs the Python script on its input.
struct HarnessRun
{
    QString binary;
    QString python;
    std::chrono::seconds timeout;
    QProcessEnvironment environment;

    struct Output
    {
        QString text; ///< the errors after the output
        bool isComplete = true; ///< false if the script broke off
    };
    /// The output, or a sentence about what went wrong.
    using Outcome = Result<Output, QString>;

    [[nodiscard]] static QCoro::Task<Outcome> run(HarnessRun harness, std::stop_token stop);

    /// This program's environment, with the places where harnesses are installed at the end of the search path.
    static QProcessEnvironment extendedEnvironment();
    /// Any text as a Python literal.
    static QString quoted(const QString &text);
};
