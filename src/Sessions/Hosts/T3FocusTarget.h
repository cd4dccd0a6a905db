#pragma once

#include <QStringList>

#include <optional>

/// A thread of T3 Code, and how its row in the window is recognised.
struct T3FocusTarget
{
    QString threadID;
    QString title;
    QString project;
    std::optional<QString> branch = {};

    static std::optional<T3FocusTarget> read(const QString &sessionID, const QString &databasePath);
    /// The thread that a page's address shows.
    static std::optional<QString> selectedThread(const QString &url);

    bool matchesRow(const QString &label) const;
    /// None also if several match.
    std::optional<qsizetype> uniqueMatch(const QStringList &labels) const;
};
