/*
 * Works out which cards remain after the user's tidying and what title a card bears. It keeps no
 * state: cards and preferences come in as arguments. Projects are compared in the form that
 * projectKey() gives, and cards by both their present id and their lasting one, so stored
 * preferences have to use these forms.
 */
#include "Sessions/Stores/SessionIslandPrefsPolicy.h"

#include "Platform/Storage/Paths.h"
#include "Sessions/CardDetails.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/Projects/ProjectNames.h"
#include "Settings/CodingAgent.h"

using namespace Qt::StringLiterals;

QString SessionIslandPrefsPolicy::projectKey(const QString &project)
{
    // A path keeps its case and blanks, while a name is made uniform: " Lantern " becomes
    // "lantern", but "/Work/Lantern" stays.
    return project.startsWith(u'/') ? project : project.trimmed().toLower();
}

QString SessionIslandPrefsPolicy::projectKey(const AgentSession &card)
{
    return projectKey(card.projectFolder.isEmpty() ? card.projectName : card.projectFolder);
}

QString SessionIslandPrefsPolicy::titleOfProject(const QString &key, const QSet<QString> &hiddenProjects,
                                                 const QList<AgentSession> &cards)
{
    const QString name = Paths::lastComponent(key);
    // The folders that could be confused with this one come from the hidden projects and the
    // cards. Bare names and folders with another last part are then removed, so "/acme/api" and
    // "/beta/API" both remain for the key "/acme/api".
    QSet<QString> namesakes = hiddenProjects;
    namesakes << key;
    for (const AgentSession &card : cards)
        namesakes << card.projectFolder;
    namesakes.removeIf([&name](const QString &folder) {
        return !folder.startsWith(u'/') || Paths::lastComponent(folder).compare(name, Qt::CaseInsensitive) != 0;
    });
    return key.startsWith(u'/') ? ProjectNames::nameAmong(namesakes, key, name) : name;
}

QString SessionIslandPrefsPolicy::lastingId(const AgentSession &card)
{
    // The agent may be unknown, hence the null check. Only a known agent whose file names hold the
    // id, on a card with a transcript, gets the source and conversation id, such as "x:42" for
    // source "x"; other cards keep their own id.
    const CodingAgent *agent = CodingAgents::withSource(card.source);
    const bool isNamedAfterProcess = agent && agent->fileNameHoldsId;
    return isNamedAfterProcess && card.transcriptPath
        ? card.source + u':' + Transcripts::conversationId(*card.transcriptPath)
        : card.id;
}

bool SessionIslandPrefsPolicy::isHidden(const AgentSession &card, const QSet<QString> &hiddenIds)
{
    return hiddenIds.contains(card.id) || hiddenIds.contains(lastingId(card));
}

QString SessionIslandPrefsPolicy::customTitle(const AgentSession &card, const QHash<QString, QString> &customTitles)
{
    // A title under the lasting id wins over one under the present id.
    return customTitles.value(lastingId(card), customTitles.value(card.id)).trimmed();
}

QList<AgentSession> SessionIslandPrefsPolicy::visibleSessions(const QList<AgentSession> &cards,
                                                              const QSet<QString> &hiddenIds,
                                                              const QSet<QString> &hiddenProjects)
{
    if (hiddenIds.isEmpty() && hiddenProjects.isEmpty())
        return cards;

    // A card with neither folder nor name belongs to no project and is not hidden here. The second
    // lookup serves entries kept as a name: "api" also hides a card named "API" that has a folder.
    const auto isOfHiddenProject = [&](const AgentSession &card) {
        const QString key = projectKey(card);
        return !key.isEmpty()
            && (hiddenProjects.contains(key) || hiddenProjects.contains(projectKey(card.projectName)));
    };
    // Children refer to their parent by id. A parent's hidden project takes its children along
    // only if the parent is a host application's card; other children are judged by their own
    // project.
    QSet<QString> hiddenParents = hiddenIds;
    for (const AgentSession &card : cards) {
        if (card.isHostAppCard() && isOfHiddenProject(card))
            hiddenParents << card.id;
    }
    QList<AgentSession> visible = cards;
    visible.removeIf([&](const AgentSession &card) {
        return isHidden(card, hiddenIds) || isOfHiddenProject(card)
            || (card.parentSessionId && hiddenParents.contains(*card.parentSessionId));
    });
    return visible;
}

QString SessionIslandPrefsPolicy::displayTitle(const AgentSession &card, const QHash<QString, QString> &customTitles)
{
    // Two agents of one project may work in different parts of it.
    const QString subfolder = CardDetails::subfolder(card);
    const QString project =
        subfolder.isEmpty() ? card.projectName.trimmed() : card.projectName.trimmed() + u" · "_s + subfolder;
    // The first title that isn't empty wins. Without a custom title, project "lantern" with
    // subfolder "api" gives "lantern · api".
    for (const QString &title : {customTitle(card, customTitles), project, Paths::lastComponent(card.cwd)}) {
        if (!title.isEmpty())
            return title;
    }
    return card.sourceLabel();
}
