/*
 * Holds the text rules for adding a README to a repository's page: which addresses name a
 * repository, whether the page's text has the README already, where to fetch it and how to join
 * the two. The RepoRef from parseRepo() feeds both address builders. Nothing here uses the network
 * or keeps state.
 */
#include "Browser/Page/GitHubRepoUnderlayPolicy.h"

#include "Browser/Page/PageTexts.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using GitHubRepoUnderlayPolicy::RepoRef;

static QString pathOf(QStringList pieces)
{
    for (QString &piece : pieces)
        piece = QString::fromLatin1(QUrl::toPercentEncoding(piece));
    return pieces.join(u'/');
}

std::optional<RepoRef> GitHubRepoUnderlayPolicy::parseRepo(const QString &pageURL, const Addresses &addresses)
{
    const QString text = pageURL.trimmed();
    const bool hasScheme = Text::startsWithAny(text.toLower(), {u"http://", u"https://"});
    // Without a scheme, QUrl would take “github.com/a/b” for a relative path with no host.
    const QUrl url(hasScheme ? text : u"https://%1"_s.arg(text));
    if (!url.isValid() || (url.host() != addresses.webDomain && url.host() != "www."_L1 + addresses.webDomain))
        return {};
    const QStringList path = url.path().split(u'/', Qt::SkipEmptyParts);
    if (path.size() < 2 || path.contains(".."_L1))
        return {};

    // “tool.git” becomes “tool”, and a bare “.git” becomes empty, which is refused below.
    RepoRef found{path[0], path[1].endsWith(".git"_L1) ? path[1].chopped(4) : path[1]};
    if (Text::isAmong(found.owner.toLower(), PageTexts::reservedOwners)
        || Text::isAmong(found.repo, {u"", u"..", u"ghost", u"dashboard"}))
        return {};
    if (path.size() >= 4 && Text::isAmong(path[2].toLower(), {u"tree", u"blob"}))
        found.ref = path[3];
    return found;
}

bool GitHubRepoUnderlayPolicy::axLikelyIncludesReadme(const QString &visibleText)
{
    const QString text = visibleText.trimmed().toLower();
    const auto isThere = [&text](QStringView marker) { return text.contains(marker); };
    // Needs at least 2000 characters and two different markers, as a single one may stand on the
    // page without the README.
    return Text::isLongerThan(text, 1999) && std::ranges::count_if(PageTexts::readmeMarkers, isThere) >= 2;
}

QList<QUrl> GitHubRepoUnderlayPolicy::rawReadmeURLs(const RepoRef &repo, const Addresses &addresses)
{
    // The page's own branch comes first. For “main” the order is main, HEAD, master; without a ref
    // it is HEAD, main, master.
    QStringList branches{repo.ref.value_or(u"HEAD"_s), u"HEAD"_s, u"main"_s, u"master"_s};
    branches.removeDuplicates();
    QList<QUrl> urls;
    for (const QString &branch : std::as_const(branches)) {
        for (const QStringView name : PageTexts::readmeNames)
            urls << QUrl(addresses.raw + pathOf({repo.owner, repo.repo, branch, name.toString()}));
    }
    return urls;
}

QUrl GitHubRepoUnderlayPolicy::apiReadmeURL(const RepoRef &repo, const Addresses &addresses)
{
    return QUrl(u"%1/repos/%2/readme"_s.arg(addresses.api, pathOf({repo.owner, repo.repo})));
}

QString GitHubRepoUnderlayPolicy::mergeVisibleAndReadme(const QString &visibleText, const QString &readme,
                                                        const QString &readmeSource)
{
    const QString visible = visibleText.trimmed(), source = readmeSource.trimmed();
    // Without a README the page's text is returned with no headings.
    if (readme.trimmed().isEmpty())
        return visible;
    QStringList lines;
    if (!visible.isEmpty())
        lines << u"=== visible page text ==="_s << visible << QString();
    // Only the README is limited, to 8000 characters; the page's text is kept whole.
    lines << (source.isEmpty() ? u"=== README (fetched for this GitHub repo) ==="_s
                               : u"=== README (fetched: %1) ==="_s.arg(source))
          << Text::clipped(readme.trimmed(), 8000);
    return lines.join(u'\n');
}
