/*
 * Turns the answer of a release API or of an update feed into a version and a download address,
 * and puts versions in order. Both parsers yield nothing unless version and address are both
 * usable, so a caller can try one source and then the other. Versions stay text until they are
 * compared, and no state is kept besides the compiled expressions.
 */
#include "App/Updates/AppUpdatePolicy.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using AppUpdatePolicy::Release;

namespace {

struct Asset
{
    QString name;
    QUrl url;

    static std::optional<Asset> fromJson(const QJsonObject &object)
    {
        QString name, address;
        if (!Json::read(object, "name"_L1, name, "browser_download_url"_L1, address) || !QUrl(address).isValid())
            return std::nullopt;
        return Asset{name, QUrl(address)};
    }
};

// Gives the first group of whichever expression matches, trying "wanted" before "otherwise". If
// neither matches, the result is an empty string, which the caller has to check for.
QString firstMatch(const QString &text, const Expression &wanted, const Expression &otherwise)
{
    const auto match = wanted->match(text);
    return (match.hasMatch() ? match : otherwise->match(text)).captured(1);
}

QList<qint64> numbersOf(const QString &version)
{
    QList<qint64> numbers;
    for (const QString &piece : version.split(u'.')) {
        if (const auto number = Text::toWholeNumber(piece))
            numbers << *number;
    }
    return numbers;
}

} // namespace

std::optional<Release> AppUpdatePolicy::parseGitHub(const QByteArray &body)
{
    QString tag;
    bool isDraft = false;
    bool isPrerelease = false;
    QList<Asset> assets;
    const bool isRead = Json::read(Json::parse(body).toObject(), "tag_name"_L1, tag, "draft"_L1, isDraft,
                                   "prerelease"_L1, isPrerelease, "assets"_L1, assets);
    if (!isRead || isDraft || isPrerelease)
        return std::nullopt;

    // Anchored at both ends: "v1.2.3" gives "1.2.3", while "nightly" or "1.2-rc1" gives an empty
    // version and is refused below.
    static const Expression numberedTag(uR"(\Av?([0-9]+(?:\.[0-9]+)*)\z)"); // v1.2.3
    const QString version = numberedTag->match(tag).captured(1);
    const auto image =
        std::ranges::find_if(assets, [](const Asset &asset) { return asset.name.endsWith(downloadEnding); });
    // The check against end() must stand before the url is read. The first asset with the wanted
    // ending decides; if its address is not https, no later asset is tried.
    if (version.isEmpty() || image == assets.end() || image->url.scheme() != "https"_L1)
        return std::nullopt;
    return Release{version, image->url};
}

std::optional<Release> AppUpdatePolicy::parseAppcast(const QByteArray &body)
{
    // sparkle:shortVersionString="1.2.3", else <title>1.2.3 beta</title>
    static const Expression shortVersion(uR"re((?i)sparkle:shortVersionString="([^"]+)")re");
    static const Expression numberedTitle(uR"((?i)<title>\s*([0-9]+(?:\.[0-9]+)*))");
    // <enclosure type="…" url="https://…">, else <link>https://…</link>
    static const Expression enclosure(uR"re((?i)<enclosure[^>]*\burl="([^"]+)")re");
    static const Expression link(uR"((?i)<link>([^<]+)</link>)");

    const QString feed = Text::fromUtf8(body).value_or(QString());
    const Release release{firstMatch(feed, shortVersion, numberedTitle), QUrl(firstMatch(feed, enclosure, link))};
    // The desktop opens this address, and another scheme could name a local file or start a program.
    const bool isOnTheWeb = release.url.isValid() && Text::isAmong(release.url.scheme(), {u"https", u"http"});
    return isOnTheWeb && !release.version.isEmpty() ? std::optional(release) : std::nullopt;
}

QString AppUpdatePolicy::bundledVersion(const QString &versionOfBundle)
{
    // With "0.0.0", a build that names no version counts as older than any release with a number
    // above zero.
    return versionOfBundle.isEmpty() ? u"0.0.0"_s : versionOfBundle.trimmed();
}

std::strong_ordering AppUpdatePolicy::compare(const QString &version, const QString &other)
{
    const QList<qint64> left = numbersOf(version);
    const QList<qint64> right = numbersOf(other);
    // Past its end a list gives 0, so "1.2" equals "1.2.0". Numbers are compared, not letters, so
    // "1.10" is above "1.9".
    for (qsizetype place = 0; place < std::max(left.size(), right.size()); ++place) {
        if (const auto order = left.value(place) <=> right.value(place); order != 0)
            return order;
    }
    return std::strong_ordering::equal;
}
