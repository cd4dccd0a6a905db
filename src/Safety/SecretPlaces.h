#pragma once

#include <QStringList>

#include <optional>

/// What no tool may read, list or write. Making one looks at the disk, so a walk over many files keeps one.
class SecretPlaces
{
public:
    SecretPlaces();

    /// The refusal, judged by the text of the path. A folder is known for one on the disk.
    std::optional<QString> secretPathReason(const QString &path) const;
    /// Also by where it leads. The path is taken as the system would take it: nothing is trimmed or expanded.
    std::optional<QString> deny(const QString &path) const;

    /// Why a search or list lacks these, or a brain would say that there is no such thing.
    static QString mentioned(const QStringList &names);

private:
    /// In lower case: the places that their name does not give away, such as the folder that "~/.ssh" links to.
    QStringList m_places;
};
