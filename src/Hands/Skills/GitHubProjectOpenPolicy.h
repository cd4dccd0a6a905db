#pragma once

#include "Language/Utterance.h"

#include <QStringList>

#include <optional>

/// From "open the payments api on github" to the address of that repository.
namespace GitHubProjectOpenPolicy {

struct Hit
{
    QString query; ///< the project as it was spoken; may be empty
    std::optional<QString> ownerFromURL;
    std::optional<QString> repoFromURL;

    bool operator==(const Hit &) const = default;
};

/// A repository on this machine, and the address that it was cloned from.
struct Clone
{
    QString name;
    QString remote;
};

std::optional<Hit> parse(const Utterance &command);
/// Where the project's clone came from. Without a clone it is a guess by `login`, the user's account, and without an
/// account GitHub's first page.
QString url(const Hit &hit, const QList<Clone> &clones, const QString &login);

QString slugify(const QString &text);
QStringList candidateSlugs(const QString &name);

} // namespace GitHubProjectOpenPolicy
