#include "Desktop/Harness/HarnessRun.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

QCoro::Task<HarnessRun::Outcome> HarnessRun::run(HarnessRun harness, std::stop_token stop)
{
    const ChildProcess::Command command{.program = harness.binary,
                                        .arguments = {},
                                        .environment = harness.environment,
                                        .input = harness.python.toUtf8(),
                                        .limit = harness.timeout,
                                        .keptOutput = 1 << 20};
    const auto finished = co_await ChildProcess::run(command, stop);
    if (!finished && finished.error().kind == ChildProcess::Failure::TimedOut)
        co_return u"Timed out after %1s, perhaps half done"_s.arg(harness.timeout.count());
    if (!finished)
        co_return finished.error().sentence;

    QStringList parts{QString::fromUtf8(finished->output), QString::fromUtf8(finished->errors)};
    if (finished->exitCode != 0 && finished->output.isEmpty())
        co_return parts.last().isEmpty() ? u"exit %1"_s.arg(finished->exitCode) : parts.last();
    parts.removeIf([](const QString &part) { return part.trimmed().isEmpty(); });
    co_return Output{parts.join(u'\n'), finished->exitCode == 0};
}

QProcessEnvironment HarnessRun::extendedEnvironment()
{
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"PATH"_s,
                       u"%1:%2/.local/bin:/opt/homebrew/bin:/usr/local/bin"_s.arg(
                           environment.value(u"PATH"_s, u"/usr/bin:/bin"_s), Platform::current().folders.home));
    return environment;
}

QString HarnessRun::quoted(const QString &text)
{
    return "'''"_L1 + QString(text).replace(u'\\', "\\\\"_L1).replace(u'\'', "\\'"_L1) + "'''"_L1;
}
