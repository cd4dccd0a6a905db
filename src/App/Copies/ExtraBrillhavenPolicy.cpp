/*
 * Sorts the paths found on disk and among running processes into a report of extra copies. All
 * paths are brought into one form first, then the running copy and the preferred one are left out.
 */
#include "App/Copies/ExtraBrillhavenPolicy.h"

#include <algorithm>

using namespace InstallPathPolicy;

// Compares by isSamePath, so a different case or a path inside the bundle still counts as held.
static bool holdsPath(const QStringList &paths, const QString &path)
{
    return std::ranges::any_of(paths, [&](const QString &held) { return isSamePath(held, path); });
}

ExtraCopyReport ExtraBrillhavenPolicy::report(const QString &selfPath, const QStringList &onDiskPaths,
                                              const QStringList &runningPaths, const QString &home,
                                              const FileExists &fileExists)
{
    QStringList candidates = onDiskPaths + runningPaths;
    // Normalising comes before the duplicates are removed, so that a bundle and the executable
    // inside it become one candidate.
    std::ranges::transform(candidates, candidates.begin(), normalize);
    candidates.removeDuplicates();

    QList<ExtraBrillhavenCopy> extras;
    for (const QString &path : std::as_const(candidates)) {
        if (!path.isEmpty() && !holdsPath({selfPath, preferredPath}, path))
            extras << ExtraBrillhavenCopy{path, kind(path, home), holdsPath(runningPaths, path)};
    }
    // False sorts before true, hence the negation: running copies come first, and equal ones are
    // ordered by path.
    std::ranges::sort(extras, {},
                      [](const ExtraBrillhavenCopy &copy) { return std::pair(!copy.isRunning, copy.path); });

    return {.selfPath = normalize(selfPath),
            .selfKind = kind(selfPath, home),
            .extras = extras,
            .preferredPath = preferredPath,
            .preferredExists = holdsPath(onDiskPaths, preferredPath) || fileExists(preferredPath)};
}
