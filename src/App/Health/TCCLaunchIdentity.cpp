/*
 * Compares the path and team of this launch with those saved at the last one, then saves the new
 * ones. The answer is kept for the run, because a second comparison would meet the values just
 * saved.
 */
#include "App/Health/TCCLaunchIdentity.h"

#include "App/Copies/InstallPathPolicy.h"
#include "Platform/Platform.h"
#include "Settings/BrillhavenSettings.h"

using BrillhavenSettings::lastBundlePath;
using BrillhavenSettings::lastTeamID;

namespace {

struct Answer
{
    std::optional<bool> hasChanged;
};

} // namespace

static bool differsFromLastLaunch(const QString &path, const std::optional<QString> &teamID)
{
    using InstallPathPolicy::normalize;
    // Without a saved path there is nothing to compare with, so a first launch counts as
    // unchanged.
    if (lastBundlePath().isEmpty())
        return false;
    if (normalize(lastBundlePath()).compare(normalize(path), Qt::CaseInsensitive) != 0)
        return true;
    // A team missing on either side proves no change.
    return teamID && !lastTeamID().isEmpty() && lastTeamID() != teamID;
}

bool TCCLaunchIdentity::recordCurrentLaunch(const QString &currentPath, const std::optional<QString> &currentTeamID)
{
    std::optional<bool> &answer = Platform::current().shared<Answer>().hasChanged;
    if (!answer) {
        answer = differsFromLastLaunch(currentPath, currentTeamID);
        lastBundlePath.set(currentPath);
        // An unknown team leaves the saved one in place for a later launch.
        if (currentTeamID)
            lastTeamID.set(*currentTeamID);
    }
    return *answer;
}

bool TCCLaunchIdentity::hasChanged()
{
    return Platform::current().shared<Answer>().hasChanged.value_or(false);
}
