#pragma once

#include <QString>
#include <QUrl>

#include <compare>
#include <optional>

/// Reads what a release page or feed tells about the newest version.
namespace AppUpdatePolicy {

/// Where releases are published. There is no such place yet, so every check fails.
struct Addresses
{
    QUrl githubAPIURL;
    QUrl feedURL;
    QUrl latestDownloadURL;
};
inline constexpr QStringView downloadEnding = u".dmg";

struct Release
{
    QString version;
    QUrl url;

    bool operator==(const Release &) const = default;
};

std::optional<Release> parseGitHub(const QByteArray &body);
std::optional<Release> parseAppcast(const QByteArray &body);

QString bundledVersion(const QString &versionOfBundle);
/// The newer version is the greater. Pieces that are no numbers are left out: "1.2.beta" equals "1.2".
std::strong_ordering compare(const QString &version, const QString &other);

} // namespace AppUpdatePolicy
