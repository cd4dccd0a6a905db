#pragma once

#include <QStringList>

#include <optional>

/// An application as the desktop's menu knows it.
struct DesktopEntry
{
    QString id; ///< its file's name without ".desktop"
    QString path;
    QStringList names; ///< the plain one first, then that of the user's language
    QString windowClass;
    QStringList command; ///< empty for one that needs a terminal
    bool isInMenu = true;

    static std::optional<DesktopEntry> of(const QString &id);
    static QList<DesktopEntry> all();

    /// The whole path of its program, and the arguments; empty if that is not installed.
    QStringList startCommand() const;
    /// Windows of this class are the application's.
    bool makes(const QString &classOfWindow) const;
};
