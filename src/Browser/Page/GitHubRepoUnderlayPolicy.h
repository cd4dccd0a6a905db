#pragma once

#include <QList>
#include <QUrl>

#include <optional>

/// The text that a browser gives of a repository's page often ends before the README.
namespace GitHubRepoUnderlayPolicy {

struct Addresses
{
    QString webDomain = QStringLiteral("github.com");
    QString raw = QStringLiteral("https://raw.githubusercontent.com/");
    QString api = QStringLiteral("https://api.github.com");
};

struct RepoRef
{
    QString owner;
    QString repo;
    std::optional<QString> ref = {};

    bool operator==(const RepoRef &) const = default;
};

std::optional<RepoRef> parseRepo(const QString &pageURL, const Addresses &addresses = {});
bool axLikelyIncludesReadme(const QString &visibleText);
/// In the order in which they are tried.
QList<QUrl> rawReadmeURLs(const RepoRef &repo, const Addresses &addresses = {});
QUrl apiReadmeURL(const RepoRef &repo, const Addresses &addresses = {});
QString mergeVisibleAndReadme(const QString &visibleText, const QString &readme, const QString &readmeSource);

} // namespace GitHubRepoUnderlayPolicy
