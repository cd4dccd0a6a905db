/*
 * Searches one fresh `running()` list by exact identifier; the first match wins, and no match
 * gives none.
 */
#include "Platform/Facilities/Applications.h"

std::optional<RunningApplication> Applications::firstRunning(const QString &bundleIdentifier) const
{
    for (const RunningApplication &application : running()) {
        if (application.bundleIdentifier == bundleIdentifier)
            return application;
    }
    return {};
}

#include "moc_Applications.cpp"
