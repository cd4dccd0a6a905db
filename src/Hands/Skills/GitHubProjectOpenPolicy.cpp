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
    return u"https://%1/%2"_s.arg(host, path.join(u'/'));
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

QString extractNamedProject(const QString &text)
{
    static const Expression patterns[] = {
        Expression(uR"((?i)(?:pull up|bring up|bring me|open|show)\s+(?:the\s+)?(.+?)\s+on\s+(?:my\s+)?(?:git\s*hub))"),
        Expression(uR"((?i)(?:open|show|pull up)\s+(?:my\s+)?(?:git\s*hub)\s+(?:repo|project|page)?\s*(.+))"),
    };
    static const Expression filler(uR"((?i)\b(repo|project|page|please|for me)\b)");
    static const Expression edges(uR"(^[\s\p{P}]+|[\s\p{P}]+$)");
    for (const Expression &pattern : patterns) {
        if (const QString name = pattern->match(text).captured(1).remove(filler).remove(edges); !name.isEmpty())
            return name;
    }
    return {};
}

QStringList wordsOf(const QString &text)
{
    static const Expression separators(uR"([^\p{L}\p{M}\p{N}]+)");
    return text.split(separators, Qt::SkipEmptyParts);
}

bool resemblesAny(const QString &name, const QStringList &candidates)
{
    const auto normalized = [](const QString &text) { return text.toLower().remove(u'-').remove(u'_'); };
    const QString one = normalized(name);
    return std::ranges::any_of(candidates, [&](const QString &candidate) {
        const QString other = normalized(candidate);
        return !one.isEmpty() && !other.isEmpty() && (one.contains(other) || other.contains(one));
    });
}

std::optional<QString> matchRemote(const QStringList &candidates, const QStringList &remotes)
{
    for (const QString &remote : remotes) {
        if (const auto repository = parseGitHubURL(remote); repository && resemblesAny(repository->name, candidates))
            return address({repository->owner, repository->name});
    }
    return {};
}

} // namespace

std::optional<GitHubProjectOpenPolicy::Hit> GitHubProjectOpenPolicy::parse(const QString &text, const QString &login)
{
    if (const auto repository = parseGitHubURL(text))
        return Hit{repository->name, repository->owner, repository->owner, repository->name};
    const QString lower = text.toLower();
    if (!Text::containsAny(lower, {u"github", u"git hub"})
        || !Text::containsAny(lower, {u"pull up", u"open", u"show", u"bring up", u"bring me"})
        || Text::containsAny(lower, {u"explain", u"what is", u"what's this", u"summar", u"readme"}))
        return {};
    return Hit{.query = extractNamedProject(text.trimmed()), .login = login};
}

QString GitHubProjectOpenPolicy::url(const Hit &hit, const QStringList &remotes, const QStringList &folderNames)
{
    if (hit.ownerFromURL && hit.repoFromURL)
        return address({*hit.ownerFromURL, *hit.repoFromURL});
    if (hit.query.isEmpty())
        return address({hit.login});
    const QStringList candidates = candidateSlugs(hit.query);
    if (const auto found = matchRemote(candidates, remotes))
        return *found;
    const auto folder =
        std::ranges::find_if(folderNames, [&](const QString &name) { return resemblesAny(name, candidates); });
    if (folder != folderNames.end()) {
        if (const auto found = matchRemote(candidateSlugs(*folder), remotes))
            return *found;
    }
    return address({hit.login, candidates.value(0)});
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
