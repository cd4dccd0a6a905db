/*
 * Runs the set-up script for one of two models and tells the settings which one is in use. The
 * disk decides that, not the last request: `usedVersion` is asked in the background at
 * construction, and again by `noteInstalled` after a set-up that succeeded. The base class moves
 * the state in between, and the status line is built from the state and `used`.
 */
#include "Voice/Engines/Parakeet/ParakeetInstaller.h"

#include "Platform/Background.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Voice/Engines/Parakeet/ParakeetError.h"
#include "Voice/Engines/Parakeet/ParakeetRuntime.h"
#include "Voice/Engines/Viridu/ViriduRuntime.h"

#include <QPointer>
#include <QUrl>

using namespace Qt::StringLiterals;
using enum ParakeetModel;

/// Looks at the disk: not for the main thread.
static QString usedVersion()
{
    // `usableModel` returns v2 even if neither model is on disk, so the model it names must still
    // be checked. With only v3 there, it names v3, the check passes and the result is "v3".
    const ParakeetModel model = ParakeetRuntime::usableModel(Tdt06bV2);
    if (!ParakeetRuntime::isRuntimeInstalled() || !ParakeetRuntime::isModelReady(model))
        return {};
    return model == Tdt06bV2 ? u"v2"_s : u"v3"_s;
}

ParakeetInstaller::ParakeetInstaller()
{
    Background::run(this, &usedVersion, [this](const QString &version) {
        // An installation may have started while the disk was read; this older answer must not
        // overwrite its state.
        if (version.isEmpty() || state() != State::NotInstalled)
            return;
        // Set before the state: the status line is announced with `stateChanged`, and would
        // otherwise name v2 where v3 is in use.
        setUsed(version);
        setState(State::Ready);
    });
}

ParakeetInstaller &ParakeetInstaller::shared()
{
    return Platform::current().shared<ParakeetInstaller>();
}

QString ParakeetInstaller::statusLine() const
{
    if (state() == State::Installing)
        return u"Installing Python, speech runtime and Parakeet… This can take several minutes."_s;
    if (state() == State::Failed)
        return failure();
    if (state() == State::Ready)
        return u"%1 is in use — audio stays on this computer."_s.arg(
            Cases::label(used() == "v3"_L1 ? Tdt06bV3 : Tdt06bV2));
    return u"One-time download: 660 MB model plus Python and the speech runtime. Keep Brillhaven open during setup."_s;
}

void ParakeetInstaller::install(const QString &version)
{
    // Whatever isn't "v3" is labelled and checked as v2, while the script gets the string
    // unchanged.
    const ParakeetModel model = version == "v3"_L1 ? Tdt06bV3 : Tdt06bV2;
    Setup setup{.title = Cases::label(model),
                .log = setupLog(),
                .arguments = {ViriduRuntime::resource(u"setup-parakeet.sh"_s), version},
                .isInstalled = [model] { return ParakeetRuntime::isModelReady(model); },
                .missingSentence = ParakeetError::modelMissing.sentence};
    // The same data folder under which `ParakeetRuntime` looks for the engine.
    setup.environment.insert(u"XDG_DATA_HOME"_s, BrillhavenAppSupport::applicationSupportDirectory());
    start(setup);
}

QCoro::Task<> ParakeetInstaller::noteInstalled()
{
    // The installer can be gone when the disk has answered; the pointer is then null.
    const QPointer self(this);
    const QString version = co_await Background::ResultOf(&usedVersion);
    if (self)
        setUsed(version);
}

QString ParakeetInstaller::setupLog() const
{
    return ParakeetRuntime::engineFolder() + "/setup.log"_L1;
}

void ParakeetInstaller::openModelPage() const
{
    KeyFocus::shared().open(
        QUrl(u"https://huggingface.co/nvidia/parakeet-tdt-0.6b-%1"_s.arg(used().isEmpty() ? u"v2"_s : used())));
}

#include "moc_ParakeetInstaller.cpp"
