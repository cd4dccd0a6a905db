#pragma once

#include <QStringList>

#include <optional>

/// From "open the payments api on github" to the address of that repository.
namespace GitHubProjectOpenPolicy {

struct Hit
{
    QString query; ///< the project as it was spoken; may be empty
    QString login;
    std::optional<QString> ownerFromURL;
    std::optional<QString> repoFromURL;

    bool operator==(const Hit &) const = default;
};

/// `login` is the user's account: `BrillhavenSettings::githubLogin()`.
std::optional<Hit> parse(const QString &text, const QString &login);
/// By the remotes and folders of the local repositories, else a guess.
QString url(const Hit &hit, const QStringList &remotes, const QStringList &folderNames);

QString slugify(const QString &text);
QStringList candidateSlugs(const QString &name);

} // namespace GitHubProjectOpenPolicy
