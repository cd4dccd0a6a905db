#pragma once

#include <QStringList>

#include <optional>

/// The result of each step of arranging the terminals.
struct TerminalArrangeReport
{
    struct DetachAppResult
    {
        enum class Status { Detached, AlreadySingleTab, MenuFailed };

        QString appName;
        Status status = Status::AlreadySingleTab;
        int multiTabWindows = 0;
        int tabsDetached = 0;
        QString detail = {}; ///< of a failure

        QString line() const;
    };

    struct DetachSummary
    {
        QList<DetachAppResult> apps;

        int totalDetached() const;
        bool anyFailure() const;
    };

    enum class Outcome { Ok, Partial, Failed };

    std::optional<DetachSummary> detach;
    QString layoutRequested;
    QString layoutResolved;
    QString scope;
    QString screenName;
    QStringList appsUsed;
    int windowsFound = 0;
    int windowsMoved = 0;
    QStringList windowsFailed; ///< the program's name for each window that could not be moved
    QStringList unsupportedDetachApps;
    bool cappedToMax = false;
    QStringList hints;

    int tabsDetached() const { return detach ? detach->totalDetached() : 0; }
    bool hasTabsLeft() const { return detach && detach->anyFailure(); }
    Outcome outcome() const;
    QString chatSummary() const;
};
