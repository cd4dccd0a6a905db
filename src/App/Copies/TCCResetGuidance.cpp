/*
 * Builds the advice for permissions that are stuck on an old copy, with the commands for the user
 * to run.
 */
#include "App/Copies/TCCResetGuidance.h"

#include "Platform/BrillhavenIdentity.h"

using namespace Qt::StringLiterals;

QString TCCResetGuidance::resetCommands()
{
    // Both %1 are filled by the one argument, so the two commands name the same bundle.
    return u"tccutil reset Microphone %1\ntccutil reset Accessibility %1"_s.arg(BrillhavenIdentity::bundleID);
}

QString TCCResetGuidance::stuckAfterUpdateBlurb()
{
    // The %1 takes the finished commands, so the advice and resetCommands cannot drift apart.
    return u"If permissions still look on but Talk or Type does nothing after an update, the Mac may be bound to an "
           "old copy. Quit every Brillhaven that is not /Applications/Brillhaven.app. If the path or signature "
           "changed, run these in Terminal, then turn Brillhaven back on in System Settings:\n\n%1\n\n"
           "Confirm the Settings row is the /Applications copy — not something under dist or DerivedData. Extra "
           "copies do not fix a build that was signed without audio-input; download the latest notarized app."_s.arg(
               resetCommands());
}
