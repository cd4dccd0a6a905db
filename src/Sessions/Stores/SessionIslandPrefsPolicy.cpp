#include "Sessions/Stores/SessionIslandPrefsPolicy.h"

#include "Platform/Storage/Paths.h"

QString SessionIslandPrefsPolicy::projectKey(const QString &project)
{
    return project.startsWith(u'/') ? project : project.trimmed().toLower();
}

QString SessionIslandPrefsPolicy::projectKey(const AgentSession &card)
{
    return projectKey(card.projectFolder.isEmpty() ? card.projectName : card.projectFolder);
}

QList<AgentSession> SessionIslandPrefsPolicy::visibleSessions(const QList<AgentSession> &cards,
                                                              const QSet<QString> &hiddenIds,
                                                              const QSet<QString> &hiddenProjects)
{
    if (hiddenIds.isEmpty() && hiddenProjects.isEmpty())
        return cards;

    const auto isOfHiddenProject = [&](const AgentSession &card) {
        const QString key = projectKey(card);
        return !key.isEmpty()
            && (hiddenProjects.contains(key) || hiddenProjects.contains(projectKey(card.projectName)));
    };
    QSet<QString> hiddenParents = hiddenIds;
    for (const AgentSession &card : cards) {
        if (card.isHostAppCard() && isOfHiddenProject(card))
            hiddenParents << card.id;
    }
    QList<AgentSession> visible = cards;
    visible.removeIf([&](const AgentSession &card) {
        return hiddenIds.contains(card.id) || isOfHiddenProject(card)
            || (card.parentSessionId && hiddenParents.contains(*card.parentSessionId));
    });
    return visible;
}

QString SessionIslandPrefsPolicy::displayTitle(const AgentSession &card, const QHash<QString, QString> &customTitles)
{
    for (const QString &title :
         {customTitles.value(card.id).trimmed(), card.projectName.trimmed(), Paths::lastComponent(card.cwd)}) {
        if (!title.isEmpty())
            return title;
    }
    return card.sourceLabel();
}
