#pragma once

#include <QStringList>

#include <optional>

class QJsonObject;

/// The programs that a bundle identifier stands for on this desktop: one row of "applications.json".
struct KnownApplication
{
    QString bundleIdentifier;
    QString name;
    QStringList executables; ///< file names of its processes
    QStringList commands; ///< each of them starts it
    QStringList desktopEntries;
    QString bundlePath = {};

    static std::optional<KnownApplication> fromJson(const QJsonObject &row);

    /// The program that starts it, and its arguments; empty if it is not installed.
    QStringList startCommand() const;
};
