/*
 * Gathers the ids of running programs and the names of installed ones, and has
 * `OnboardingNeighbor::detect` match them.
 */
#include "App/Onboarding/InstalledAppProbe.h"

#include "App/Onboarding/OnboardingProviderProbe.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

QList<OnboardingNeighbor> InstalledAppProbe::scan()
{
    const Applications &applications = *Platform::current().applications;
    QStringList bundleIDs;
    for (const RunningApplication &application : applications.running())
        bundleIDs << application.bundleIdentifier;

    QList<OnboardingNeighbor> found = OnboardingNeighbor::detect(bundleIDs, applications.installedNames());
    // tmux is a command-line tool, which the lists of applications may lack. It is searched for
    // only if not yet found, so it isn't added twice.
    if (!found.contains(OnboardingNeighbor::tmux()) && !OnboardingProviderProbe::which(u"tmux"_s).isEmpty())
        found << OnboardingNeighbor::tmux();
    return found;
}
