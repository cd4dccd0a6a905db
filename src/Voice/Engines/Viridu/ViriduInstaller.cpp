#include "Voice/Engines/Viridu/ViriduInstaller.h"

#include "Platform/Background.h"
#include "Platform/Children/ChildProcess.h"
#include "Platform/Facilities/Opener.h"
#include "Platform/Platform.h"
#include "Voice/Engines/Viridu/ViriduError.h"
#include "Voice/Engines/Viridu/ViriduRuntime.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace {

struct Setup
{
    ChildProcess::Command command;
    std::shared_ptr<QFile> log;
};

} // namespace

static Result<Setup, QString> prepareSetup()
{
    QDir().mkpath(ViriduRuntime::root());
    const auto log = std::make_shared<QFile>(ViriduRuntime::installLog());
    log->moveToThread(nullptr); // the main thread closes it
    // On a full disk the script could not even say why it fails.
    if (!log->open(QFile::WriteOnly | QFile::Unbuffered) || log->write("Installing Viridu 2\n") < 0)
        return u"%1 can't be written: %2."_s.arg(log->fileName(), log->errorString());
    return Setup{{.program = u"/bin/bash"_s,
                  .arguments = {ViriduRuntime::resource(u"setup-viridu.sh"_s), ViriduRuntime::root(),
                                ViriduRuntime::resource(u"viridu_worker.py"_s)},
                  .limit = ChildProcess::noLimit,
                  .mergesErrors = true,
                  .outputFile = log->handle()},
                 log};
}

/// Answers with the failure, if there is one.
static QCoro::Task<std::optional<QString>> runSetupScript(std::stop_token stop)
{
    const auto setup = co_await Background::ResultOf(&prepareSetup);
    if (!setup)
        co_return setup.error();
    if (stop.stop_requested())
        co_return QString();

    const auto outcome = co_await ChildProcess::run(setup->command, stop);
    if (!outcome)
        co_return outcome.error().sentence;
    if (outcome->exitCode != 0)
        co_return u"Installation failed. Open the setup log for details, then retry."_s;
    if (stop.stop_requested() || !co_await Background::ResultOf(&ViriduRuntime::isAvailable))
        co_return ViriduError::runtimeMissing.sentence;
    co_return std::nullopt;
}

ViriduInstaller::ViriduInstaller()
{
    Background::run(this, &ViriduRuntime::isAvailable, [this](bool isAvailable) {
        if (isAvailable && state() == State::NotInstalled)
            setState(State::Ready);
    });
}

ViriduInstaller &ViriduInstaller::shared()
{
    return Platform::current().shared<ViriduInstaller>();
}

QString ViriduInstaller::statusLine() const
{
    if (state() == State::Installing)
        return u"Installing Python, speech runtime and Viridu 2… This can take several minutes."_s;
    if (state() == State::Ready)
        return u"Installed — audio stays on this computer."_s;
    if (state() == State::Failed && !m_failure.isEmpty())
        return m_failure;
    return u"One-time download: 108 MB model plus Python and the speech runtime. Keep Brillhaven open during setup."_s;
}

void ViriduInstaller::install()
{
    if (state() == State::Installing || state() == State::Ready)
        return;
    setState(State::Installing);
    runInstallation();
}

QCoro::Task<> ViriduInstaller::runInstallation()
{
    const std::stop_token life = m_life.token();
    const auto failure = co_await runSetupScript(life);
    if (life.stop_requested())
        co_return;
    m_failure = failure.value_or(QString());
    setState(failure ? State::Failed : State::Ready);
    Q_EMIT afterInstall();
}

void ViriduInstaller::noteDamage()
{
    if (state() == State::Installing)
        return;
    m_failure = u"Viridu 2 is damaged. Download it again: only what is broken is fetched."_s;
    setState(State::Failed);
    Q_EMIT afterInstall();
}

void ViriduInstaller::openSetupLog() const
{
    Platform::current().opener->open(QUrl::fromLocalFile(ViriduRuntime::installLog()));
}

void ViriduInstaller::openModelPage() const
{
    Platform::current().opener->open(QUrl(u"https://huggingface.co/nvidia/parakeet-tdt_ctc-110m"_s));
}

#include "moc_ViriduInstaller.cpp"
