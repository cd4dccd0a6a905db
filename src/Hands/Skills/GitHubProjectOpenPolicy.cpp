/*
 * Turns a request into a GitHub address in two steps. parse reads the command into a Hit, which
 * holds owner and repository from a full address, only a spoken name, or nothing for the user's
 * own page. url then takes the address as given, or else looks for a clone that fits the name, or
 * else builds a guess from the account. Names are compared through plain, and candidateSlugs
 * supplies the spellings to compare with.
 */
#include "Hands/Skills/GitHubProjectOpenPolicy.h"

#include "Platform/Text.h"

#include <QUrl>

using namespace Qt::StringLiterals;

namespace {

constexpr auto host = "github.com"_L1;

struct Repository
{
    QString owner;
    QString name;
};

QString address(const QStringList &path)
{
    return (QStringList{"https://"_L1 + host} + path).join(u'/');
}

/// "https://github.com/owner/name.git", and "git@github.com:owner/name.git" of a remote that is reached by SSH.
std::optional<Repository> parseGitHubURL(const QString &text)
{
    const qsizetype at = text.indexOf(host, 0, Qt::CaseInsensitive);
    // The one character after the host is skipped whatever it is, so both the slash of a web
    // address and the colon of an SSH remote work.
    const QStringList path = at < 0 ? QStringList() : text.mid(at + host.size() + 1).split(u'/');
    const auto isNamed = [](const QString &part) {
        // A part with other characters, such as "name?tab=readme", is refused instead of being
        // cut.
        return !part.isEmpty()
            && std::ranges::all_of(part, [](QChar c) { return c.isLetterOrNumber() || u"_.-"_s.contains(c); });
    };
    // These first parts belong to GitHub's own pages and are not owners.
    if (path.size() < 2 || !isNamed(path[0]) || !isNamed(path[1])
        || Text::isAmong(path[0].toLower(), {u"settings", u"topics", u"explore", u"orgs", u"marketplace"}))
        return {};
    return Repository{path[0], path[1].endsWith(".git"_L1) ? path[1].chopped(4) : path[1]};
}

/// "github.com/owner/name", but not the page of one of its issues.
bool isRepositoryPage(const QString &address)
{
    // fromUserInput adds the scheme that a typed "github.com/owner/name" lacks; without one QUrl
    // would find no host. The path must have exactly two parts, so "owner/name/issues/3" is
    // refused.
    const QUrl url = QUrl::fromUserInput(address);
    return (url.host() == host || url.host() == "www."_L1 + host)
        && url.path().split(u'/', Qt::SkipEmptyParts).size() == 2;
}

QString plain(const QString &name)
{
    // "Payments-API" and "payments_api" both become "paymentsapi".
    return name.toLower().remove(u'-').remove(u'_');
}

#define OPEN u"((open|show|see|visit|browse|go to|take me to|pull up|bring up|bring) [me|us])"

/// What follows "open" or "show" and names no project: "an issue", "me how to search".
const Phrase noNames[] = {
    u"(a|an|any|all|it|this|that|these|those|new|latest|last|to|and|or|in|of|with|from|{asks})",
    (u"(issue|pr|pull|request|action|release|workflow|commit|branch|branches|bug|setting|doc|readme|code|diff|change|file"
     "|star|gist|notification|repo|project|page|github)[s]"),
};

bool isAnyOf(const QString &name, const QStringList &candidates)
{
    return std::ranges::find(candidates, plain(name), plain) != candidates.end();
}

bool resemblesAny(const QString &name, const QStringList &candidates)
{
    const QString one = plain(name);
    return std::ranges::any_of(candidates, [&](const QString &candidate) {
        const QString other = plain(candidate);
        // Either name may contain the other, so "lantern" and "lantern-docs" resemble each other.
        // Empty names are ruled out first, since every string contains the empty one.
        return !one.isEmpty() && !other.isEmpty() && (one.contains(other) || other.contains(one));
    });
}

} // namespace

std::optional<GitHubProjectOpenPolicy::Hit> GitHubProjectOpenPolicy::parse(const Utterance &command)
{
    static const Phrase pageAddress = u"[" OPEN " [up]] {page:1}";
    static const Phrase ownPage = OPEN " [the|my|our] git-hub [page|profile|account|repos|repositories]";
    static const Phrase projectPages[] = {
        OPEN " [the|my|our] {project:4} [repo|repository|project|page] (on|in|at) [my|our] git-hub [page|account]",
        (OPEN " [the|my|our] git-hub (repo|repository|project|page) [for|of|called] [the|my|our] {project:4}"
              " [repo|repository|project|page]"),
        OPEN " [the|my|our] {project}['s] git-hub (repo|repository|project|page)",
    };
    // An address is tried before the spoken forms. One that looks like a repository but isn't,
    // such as "github.com/settings/profile", ends the search here with no hit.
    if (const QString page = command.takenBy(pageAddress).words("page"_L1); isRepositoryPage(page)) {
        const auto repository = parseGitHubURL(page);
        return repository ? std::optional(Hit{repository->name, repository->owner, repository->name}) : std::nullopt;
    }
    // An empty Hit is still a hit: it has no candidates, so url skips the clones and goes to the
    // account's page, or to GitHub's first page without an account.
    if (command.takenBy(ownPage))
        return Hit();
    const QString name = command.takenBy(projectPages).words("project"_L1);
    // "open the payments api on github" gives the query "payments api", while a name found in
    // noNames leaves the request to others.
    return name.isEmpty() || Phrase::in(noNames, name) ? std::nullopt : std::optional(Hit{.query = name});
}

QString GitHubProjectOpenPolicy::url(const Hit &hit, const QList<Clone> &clones, const QString &login)
{
    if (hit.ownerFromURL && hit.repoFromURL)
        return address({*hit.ownerFromURL, *hit.repoFromURL});
    const QStringList candidates = candidateSlugs(hit.query);
    // "Lantern" is no clone of "lantern-docs" as long as there is one of "lantern".
    for (const auto fits : {&isAnyOf, &resemblesAny}) {
        // All clones are tried for an equal name before any is tried for a similar one, and within
        // a round the first in the list wins. A remote that isn't on GitHub is passed over.
        for (const Clone &clone : clones) {
            const auto repository = parseGitHubURL(clone.remote);
            // The local folder's name may fit as well as the remote's, but the address is always
            // built from the remote.
            if (repository && (fits(clone.name, candidates) || fits(repository->name, candidates)))
                return address({repository->owner, repository->name});
        }
    }
    if (login.isEmpty())
        return address({});
    // The first candidate is normally the hyphenated one, so "payments api" leads to
    // "payments-api" under the account.
    return candidates.isEmpty() ? address({login}) : address({login, candidates.first()});
}

QString GitHubProjectOpenPolicy::slugify(const QString &text)
{
    return Utterance::wordsOf(text.toLower()).join(u'-');
}

QStringList GitHubProjectOpenPolicy::candidateSlugs(const QString &name)
{
    QString camelCase;
    for (const QString &word : Utterance::wordsOf(name)) {
        const QString initial = Text::first(word, 1);
        // The rest is cut by the size of initial, not by 1, as a character can take two QChars.
        camelCase += initial.toUpper() + word.sliced(initial.size());
    }
    // "payments api" gives "payments-api", "PaymentsApi", "paymentsapi" and "payments api". The
    // order matters, since url guesses with the first.
    QStringList candidates{slugify(name), camelCase, slugify(name).remove(u'-'), name.trimmed()};
    // A name without words or other text leaves an empty list, which url tests for.
    candidates.removeAll(QString());
    candidates.removeDuplicates();
    return candidates;
}
