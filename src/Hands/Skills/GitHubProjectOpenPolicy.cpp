#include "Hands/Skills/GitHubProjectOpenPolicy.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"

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

std::optional<Repository> parseGitHubURL(const QString &text)
{
    // Remotes that are reached by SSH have a ":" after the host.
    static const QRegularExpression pattern(QRegularExpression::escape(QString(host))
                                            + "[/:]([A-Za-z0-9_.-]+)/([A-Za-z0-9_.-]+)"_L1);
    const QRegularExpressionMatch match = pattern.match(text);
    if (!match.hasMatch()
        || Text::isAmong(match.captured(1).toLower(), {u"settings", u"topics", u"explore", u"orgs", u"marketplace"}))
        return {};
    const QString name = match.captured(2);
    return Repository{match.captured(1), name.endsWith(".git"_L1) ? name.chopped(4) : name};
}

QStringList wordsOf(const QString &text)
{
    static const Expression separators(uR"([^\p{L}\p{M}\p{N}]+)");
    return text.split(separators, Qt::SkipEmptyParts);
}

QString plain(const QString &name)
{
    return name.toLower().remove(u'-').remove(u'_');
}

/// Not "an issue", nor "me how to search".
bool isAName(const QString &phrase)
{
    static constexpr QStringView otherWords[] = {
        u"a",         u"an",       u"any",     u"all",     u"it",       u"this",
        u"that",      u"these",    u"those",   u"new",     u"latest",   u"last",
        u"how",       u"what",     u"where",   u"why",     u"which",    u"who",
        u"to",        u"and",      u"or",      u"in",      u"of",       u"with",
        u"from",      u"issue",    u"issues",  u"pr",      u"prs",      u"pull",
        u"request",   u"requests", u"actions", u"release", u"releases", u"workflow",
        u"workflows", u"commit",   u"commits", u"branch",  u"branches", u"bug",
        u"bugs",      u"settings", u"docs",    u"readme",  u"code",     u"diff",
        u"changes",   u"file",     u"files",   u"stars",   u"gist",     u"notifications",
        u"repo",      u"repos",    u"project", u"page",    u"github"};
    return std::ranges::none_of(phrase.toLower().split(u' '),
                                [](const QString &word) { return Text::isAmong(word, otherWords); });
}

bool isAnyOf(const QString &name, const QStringList &candidates)
{
    return std::ranges::find(candidates, plain(name), plain) != candidates.end();
}

bool resemblesAny(const QString &name, const QStringList &candidates)
{
    const QString one = plain(name);
    return std::ranges::any_of(candidates, [&](const QString &candidate) {
        const QString other = plain(candidate);
        return !one.isEmpty() && !other.isEmpty() && (one.contains(other) || other.contains(one));
    });
}

} // namespace

std::optional<GitHubProjectOpenPolicy::Hit> GitHubProjectOpenPolicy::parse(const WholeCommand &command)
{
    if (!command.mentions({u"github", u"git hub"}))
        return std::nullopt;
#define OPENING R"((?:open|show|see|visit|browse|go to|take me to|pull up|bring up|bring me)(?: me| us)?(?: up)? )"
#define OWN "(?:(?:the|my|our) )?"
#define GITHUB "git ?hub"
#define PROJECT R"(([\w.-]+(?: [\w.-]+){0,3}?)(?: (?:repo|repository|project|page))?)"
    static const Expression pageAddress(uR"((?i)^(?:)" OPENING
                                        R"()?(?:https?://)?(?:www\.)?github\.com/[\w.-]+/[\w.-]+/?$)");
    static const Expression ownPage(uR"((?i)^)" OPENING OWN GITHUB
                                    "(?: (?:page|profile|account|repos|repositories))?$");
    static const Expression projectPages[] = {
        Expression(uR"((?i)^)" OPENING OWN PROJECT " (?:on|in|at) (?:my |our )?" GITHUB "(?: page| account)?$"),
        Expression(uR"((?i)^)" OPENING OWN GITHUB " (?:repo|repository|project|page) (?:for |of |called )?" OWN PROJECT
                   "$"),
        Expression(uR"((?i)^)" OPENING OWN PROJECT "(?:'s)? " GITHUB " (?:repo|repository|project|page)$"),
    };
#undef OPENING
#undef OWN
#undef GITHUB
#undef PROJECT
    if (command.is(pageAddress)) {
        const auto repository = parseGitHubURL(command.text());
        return repository ? std::optional(Hit{repository->name, repository->owner, repository->name}) : std::nullopt;
    }
    if (command.is(ownPage))
        return Hit();
    for (const Expression &form : projectPages) {
        const QString name = command.match(form).captured(1);
        if (!name.isEmpty() && isAName(name))
            return Hit{.query = name};
    }
    return std::nullopt;
}

QString GitHubProjectOpenPolicy::url(const Hit &hit, const QList<Clone> &clones, const QString &login)
{
    if (hit.ownerFromURL && hit.repoFromURL)
        return address({*hit.ownerFromURL, *hit.repoFromURL});
    const QStringList candidates = candidateSlugs(hit.query);
    // "Lantern" is no clone of "lantern-docs" as long as there is one of "lantern".
    for (const auto fits : {&isAnyOf, &resemblesAny}) {
        for (const Clone &clone : clones) {
            const auto repository = parseGitHubURL(clone.remote);
            if (repository && (fits(clone.name, candidates) || fits(repository->name, candidates)))
                return address({repository->owner, repository->name});
        }
    }
    if (login.isEmpty())
        return address({});
    return candidates.isEmpty() ? address({login}) : address({login, candidates.first()});
}

QString GitHubProjectOpenPolicy::slugify(const QString &text)
{
    return wordsOf(text.toLower()).join(u'-');
}

QStringList GitHubProjectOpenPolicy::candidateSlugs(const QString &name)
{
    QString camelCase;
    for (const QString &word : wordsOf(name)) {
        const QString initial = Text::first(word, 1);
        camelCase += initial.toUpper() + word.sliced(initial.size());
    }
    QStringList candidates{slugify(name), camelCase, slugify(name).remove(u'-'), name.trimmed()};
    candidates.removeAll(QString());
    candidates.removeDuplicates();
    return candidates;
}
