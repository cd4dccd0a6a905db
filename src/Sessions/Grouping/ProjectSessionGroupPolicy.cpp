/*
 * Gives each card a key and gathers the cards with equal keys, newest first. The key comes from
 * the folder, else the project name, else the card's id, and the label follows a like order.
 * clusters() builds on grouped() and works out key, label and subtitle again from the newest card
 * of each group.
 */
#include "Sessions/Grouping/ProjectSessionGroupPolicy.h"

#include "Platform/Storage/Paths.h"
#include "Sessions/SessionOrder.h"

#include <QHash>

using namespace Qt::StringLiterals;

static std::optional<QString> projectFolder(const AgentSession &card, const QString &home)
{
    const QString folder = Paths::standardized(card.cwd.trimmed(), home);
    // The root and the home folder count as no project, so cards in them fall back on their
    // project name.
    const bool isProject = folder.startsWith(u'/') && folder != "/"_L1 && folder != Paths::standardized(home, {});
    return isProject ? std::optional(folder) : std::nullopt;
}

QString ProjectSessionGroupPolicy::key(const AgentSession &card, const QString &home)
{
    // Lower case makes "/Code/App" and "/code/app" one project. The prefixes keep the three sorts
    // of key apart, so a project named like a path or an id never joins that one.
    if (const auto folder = projectFolder(card, home); folder && !folder->contains(QChar::Null))
        return "path:"_L1 + folder->toLower();
    const QString name = card.projectName.trimmed();
    return name.isEmpty() ? "id:"_L1 + card.id : "name:"_L1 + name.toLower();
}

QString ProjectSessionGroupPolicy::label(const AgentSession &card, const QString &home)
{
    if (const auto folder = projectFolder(card, home))
        return Paths::lastComponent(*folder);
    const QString name = card.projectName.trimmed();
    return name.isEmpty() ? card.sourceLabel() : name;
}

std::optional<QString> ProjectSessionGroupPolicy::pathSubtitle(const AgentSession &card, const QString &home)
{
    // Unlike the key, this also shows the root and the home folder.
    const QString folder = card.cwd.trimmed();
    if (folder.isEmpty())
        return {};
    return Paths::abbreviatingHome(folder, Paths::standardized(home, {}));
}

QList<SessionGroup> ProjectSessionGroupPolicy::grouped(const QList<AgentSession> &cards, const QString &home)
{
    QStringList keys;
    QHash<QString, QList<AgentSession>> members;
    for (const AgentSession &card : SessionOrder::newestFirst(cards)) {
        const QString project = key(card, home);
        // The hash has no order of its own, so the keys are listed as they first appear, which is
        // by their newest card.
        if (!members.contains(project))
            keys << project;
        members[project] << card;
    }
    QList<SessionGroup> groups;
    for (const QString &project : std::as_const(keys))
        groups << SessionGroups::counted(label(members[project].constFirst(), home), members[project]);
    return SessionGroups::sortGroups(std::move(groups));
}

QList<ProjectSessionGroupPolicy::Cluster> ProjectSessionGroupPolicy::clusters(const QList<AgentSession> &cards,
                                                                              const QString &home)
{
    QList<Cluster> result;
    for (const SessionGroup &group : grouped(cards, home)) {
        // first() needs a card, and grouped() makes a group only for a key that has one.
        const AgentSession &newest = group.sessions.first();
        result << Cluster{key(newest, home), label(newest, home), pathSubtitle(newest, home), group.sessions};
    }
    return result;
}
