#pragma once

#include <QStringList>

#include <optional>

/// The places that no tool may read, list or write. Making one looks at the disk, so a walk over many files keeps one.
class ForbiddenPlaces
{
public:
    ForbiddenPlaces();

    /// The refusal, judged by the text of the path. The disk is asked only whether it is a folder.
    std::optional<QString> secretPathReason(const QString &path) const;
    /// The refusal, judged also by where the path leads. The path is taken as the system would take it: nothing is
    /// trimmed or expanded.
    std::optional<QString> deny(const QString &path) const;

    /// Why a search or list lacks these names: without it, a brain would say that there is no such thing.
    static QString mentioned(const QStringList &names);

private:
    /// In lower case: the places that their name does not give away, such as the folder that "~/.ssh" links to.
    QStringList m_places;
    QString m_home;
};
