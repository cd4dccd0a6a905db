#include "Safety/AskBeforeOpening.h"

#include "Platform/Expression.h"
#include "Platform/Network/Proxies.h"
#include "Platform/Text.h"

#include <QMimeDatabase>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace {

struct Site
{
    QStringView host; ///< without "www."
    /// Where only this one and the first page count, as others of that site send their visitor on to any address. "/a/"
    /// has those below it.
    QStringView page = {};
};

constexpr Site wellKnownSites[] = {
    // code
    {u"github.com"},
    {u"gist.github.com"},
    {u"gitlab.com"},
    {u"codeberg.org"},
    {u"bitbucket.org"},
    // packages
    {u"npmjs.com"},
    {u"pypi.org"},
    {u"crates.io"},
    {u"pkg.go.dev"},
    {u"hub.docker.com"},
    {u"packages.debian.org"},
    // references
    {u"stackoverflow.com"},
    {u"en.wikipedia.org"},
    {u"developer.mozilla.org"},
    {u"cppreference.com"},
    {u"en.cppreference.com"},
    {u"doc.qt.io"},
    {u"docs.python.org"},
    {u"doc.rust-lang.org"},
    {u"docs.rs"},
    {u"go.dev"},
    {u"nodejs.org"},
    {u"react.dev"},
    {u"typescriptlang.org"},
    {u"vuejs.org"},
    {u"tailwindcss.com"},
    {u"docs.djangoproject.com"},
    {u"learn.microsoft.com"},
    {u"docs.github.com"},
    {u"docs.docker.com"},
    {u"kubernetes.io"},
    {u"postgresql.org"},
    {u"git-scm.com"},
    {u"cmake.org"},
    {u"man7.org"},
    {u"wiki.archlinux.org"},
    // searches
    {u"google.com", u"/search"},
    {u"duckduckgo.com", u"/"},
    {u"bing.com", u"/search"},
    {u"ecosia.org", u"/search"},
    {u"search.brave.com", u"/search"},
    {u"youtube.com", u"/results"},
    // maps and routes
    {u"maps.google.com", u"/"},
    {u"google.com", u"/maps/"},
    {u"openstreetmap.org"},
    // the day's first pages
    {u"mail.google.com", u"/mail/"},
    {u"calendar.google.com", u"/calendar/"},
    {u"drive.google.com", u"/drive/"},
    {u"docs.google.com", u"/"},
    {u"news.ycombinator.com"},
};

} // namespace

static bool isWellKnown(const QString &host, const QUrl &url)
{
    const QString path = url.path(QUrl::FullyDecoded);
    // A page that asks for access to an account sends its visitor on, with words of the address.
    if (path.contains("/authorize"_L1, Qt::CaseInsensitive))
        return false;
    return std::ranges::any_of(wellKnownSites, [&](const Site &site) {
        const bool isBelow =
            site.page.size() > 1 && site.page.endsWith(u'/') && QString(path + u'/').startsWith(site.page);
        return host == site.host
            && (site.page.isEmpty() || path.size() < 2 || site.page == path || (isBelow && !path.contains(".."_L1)));
    });
}

bool AskBeforeOpening::isNeededFor(const QString &address, const QString &said)
{
    const QUrl url(address);
    if (!Text::isAmong(url.scheme(), {u"http", u"https"}) || url.host().isEmpty() || !url.userInfo().isEmpty())
        return true;
    QString host = url.host();
    if (host.startsWith("www."_L1))
        host.remove(0, 4);
    if (Proxies::isThisComputer(url) || isWellKnown(host, url))
        return false;
    // The whole of it: "README.md" names no "readme.md/?all-that-was-read".
    static const Expression unsaid(uR"(\Ahttps?://(?:www\.)?|/\z)");
    return !Text::containsWord(said.toLower(), address.toLower().remove(unsaid));
}

bool AskBeforeOpening::callsHome(const QString &path)
{
    const QMimeType type = QMimeDatabase().mimeTypeForFile(path);
    return type.inherits(u"text/html"_s) || type.inherits(u"application/xml"_s)
        || Text::isAmong(type.name(), {u"audio/x-mpegurl", u"application/vnd.apple.mpegurl", u"audio/x-scpls"});
}

bool AskBeforeOpening::mayNameAddresses(const QString &path)
{
    const QMimeType type = QMimeDatabase().mimeTypeForFile(path);
    return !type.inherits(u"text/plain"_s)
        || Text::isAmong(
            type.name(),
            {u"application/sdp", u"application/x-mswinurl", u"text/x-google-video-pointer", u"message/rfc822"});
}
