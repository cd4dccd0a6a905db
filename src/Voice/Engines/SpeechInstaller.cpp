/*
 * Runs a set-up script in bash and turns its outcome into a state that the settings can show.
 * `start` sets `Installing` and hands over to `run`, which opens the log, waits for the script,
 * checks the disk and lets the subclass take note before `Ready`. Errors on the way go through
 * `fail`. If the installer itself ends, `run` stops without a state or a signal.
 */
#include "Voice/Engines/SpeechInstaller.h"

#include "Platform/Background.h"
#include "Platform/KeyFocus.h"

#include <QDir>
#include <QFileInfo>
#include <QUrl>

using namespace Qt::StringLiterals;

// Empties the log of an earlier run. It is unbuffered so that the title is in the file before the
// script writes through the same handle.
static Result<std::shared_ptr<QFile>, QString> openLog(const QString &path, const QString &title)
{
    QDir().mkpath(QFileInfo(path).path());
    const auto log = std::make_shared<QFile>(path);
    log->moveToThread(nullptr); // the main thread closes it
    // Written to at once: on a full disk the script could not even say why it fails.
    if (!log->open(QFile::WriteOnly | QFile::Unbuffered) || log->write("Installing " + title.toUtf8() + '\n') < 0)
        return u"%1 can't be written: %2."_s.arg(path, log->errorString());
    return log;
}

void SpeechInstaller::start(const Setup &setup)
{
    if (state() == State::Installing)
        return;
    // Set before the first wait, so that a second call finds it and returns.
    setState(State::Installing);
    run(setup);
}

QCoro::Task<> SpeechInstaller::run(Setup setup)
{
    const std::stop_token life = m_life.token();
    const auto log = co_await Background::ResultOf([setup] { return openLog(setup.log, setup.title); });
    if (life.stop_requested())
        co_return;
    if (!log)
        co_return fail(log.error());

    // The command carries only the bare file handle, so `log` has to stay open until the script
    // has ended.
    const ChildProcess::Command command{.program = u"/bin/bash"_s,
                                        .arguments = setup.arguments,
                                        .environment = setup.environment,
                                        .limit = ChildProcess::noLimit,
                                        .mergesErrors = true,
                                        .outputFile = (*log)->handle()};
    const auto outcome = co_await ChildProcess::run(command, life);
    // Asked before the outcome: `fail` would touch an installer that is gone.
    if (life.stop_requested())
        co_return;
    if (!outcome)
        co_return fail(outcome.error().sentence);
    if (outcome->exitCode != 0)
        co_return fail(u"Installation failed. Open the setup log for details, then retry."_s);
    // Exit code 0 is not enough; the files must be there too.
    const bool isInstalled = co_await Background::ResultOf(setup.isInstalled);
    if (life.stop_requested())
        co_return;
    if (!isInstalled)
        co_return fail(setup.missingSentence);
    // Waited for, so that what the subclass notes is in place when `Ready` is announced.
    co_await noteInstalled();
    if (life.stop_requested())
        co_return;
    m_failure.clear();
    setState(State::Ready);
    Q_EMIT afterInstall();
}

void SpeechInstaller::fail(const QString &sentence)
{
    // Set before the state, whose signal makes the status line be read again.
    m_failure = sentence;
    setState(State::Failed);
    Q_EMIT afterInstall();
}

void SpeechInstaller::openSetupLog() const
{
    KeyFocus::shared().open(QUrl::fromLocalFile(setupLog()));
}

#include "moc_SpeechInstaller.cpp"
