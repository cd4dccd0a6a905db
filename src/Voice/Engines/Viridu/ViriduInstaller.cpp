/*
 * Gives the base class the script, its arguments and the test for success, and words the state for
 * the settings. The same test runs once at construction and turns `NotInstalled` into `Ready` if
 * the engine is already there. `noteDamage` leads back from `Ready` to `Failed`, from where
 * `install` can run again.
 */
#include "Voice/Engines/Viridu/ViriduInstaller.h"

#include "Platform/Background.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Voice/Engines/Viridu/ViriduError.h"
#include "Voice/Engines/Viridu/ViriduRuntime.h"

#include <QUrl>

using namespace Qt::StringLiterals;

ViriduInstaller::ViriduInstaller()
{
    Background::run(this, &ViriduRuntime::isAvailable, [this](bool isAvailable) {
        // If an installation has started meanwhile, the state belongs to it.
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
    // A failure without a sentence shows the download line below.
    if (state() == State::Failed && !failure().isEmpty())
        return failure();
    return u"One-time download: 108 MB model plus Python and the speech runtime. Keep Brillhaven open during setup."_s;
}

void ViriduInstaller::install()
{
    // A damaged engine has to go through `noteDamage` first, or its installation ends here.
    if (state() == State::Ready)
        return;
    start({.title = u"Viridu 2"_s,
           .log = ViriduRuntime::installLog(),
           .arguments = {ViriduRuntime::resource(u"setup-viridu.sh"_s), ViriduRuntime::root(),
                         ViriduRuntime::resource(u"viridu_worker.py"_s)},
           .isInstalled = &ViriduRuntime::isAvailable,
           .missingSentence = ViriduError::runtimeMissing.sentence});
}

void ViriduInstaller::noteDamage()
{
    // During an installation, `Failed` would let `start` run a second script beside the first.
    if (state() != State::Installing)
        fail(u"Viridu 2 is damaged. Download it again: only what is broken is fetched."_s);
}

QString ViriduInstaller::setupLog() const
{
    return ViriduRuntime::installLog();
}

void ViriduInstaller::openModelPage() const
{
    KeyFocus::shared().open(QUrl(u"https://huggingface.co/nvidia/parakeet-tdt_ctc-110m"_s));
}

#include "moc_ViriduInstaller.cpp"
