#pragma once

#include <QStringList>

#include <optional>

class QJsonObject;

/// What stands for a bundle identifier on this desktop: one row of "applications.json".
struct KnownApplication
{
    QString bundleIdentifier;
    QString name;
    QStringList executables; ///< file names of its processes
    QStringList commands; ///< that start it
    QStringList desktopEntries;
    QString bundlePath = {};

    static std::optional<KnownApplication> fromJson(const QJsonObject &row);

    /// The program that starts it, and its arguments; empty if it is not installed.
    QStringList startCommand() const;
};
