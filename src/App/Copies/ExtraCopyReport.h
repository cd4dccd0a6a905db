#pragma once

#include "App/Copies/InstallPathPolicy.h"

#include <QList>

/// A copy of the program other than the running one.
struct ExtraBrillhavenCopy
{
    QString path;
    InstallPathKind kind = InstallPathKind::Unpackaged;
    bool isRunning = false;

    bool operator==(const ExtraBrillhavenCopy &) const = default;
};

struct ExtraCopyReport
{
    QString selfPath;
    InstallPathKind selfKind = InstallPathKind::Unpackaged;
    QList<ExtraBrillhavenCopy> extras; ///< running ones first, then by path
    QString preferredPath;
    bool preferredExists = false;

    QList<ExtraBrillhavenCopy> runningExtras() const
    {
        QList<ExtraBrillhavenCopy> running = extras;
        running.removeIf([](const ExtraBrillhavenCopy &copy) { return !copy.isRunning; });
        return running;
    }

    bool operator==(const ExtraCopyReport &) const = default;
};
