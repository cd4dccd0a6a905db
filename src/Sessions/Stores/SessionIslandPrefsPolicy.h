#pragma once

#include "Sessions/AgentSession.h"

#include <QHash>
#include <QSet>

/// What the user's tidying does to the cards.
namespace SessionIslandPrefsPolicy {

/// The form in which a hidden project is kept: its folder, or a name where there is none and in older files.
QString projectKey(const QString &project);
QString projectKey(const AgentSession &card);

/// What the user knows a project by: "api", or "api (acme)" if another "api" is hidden or has a card.
QString titleOfProject(const QString &key, const QSet<QString> &hiddenProjects, const QList<AgentSession> &cards);

/// The id under which a card's title is kept, and that it is hidden. The id of a card that was found by its process is
/// another one tomorrow, but the session file stays.
QString lastingId(const AgentSession &card);
bool isHidden(const AgentSession &card, const QSet<QString> &hiddenIds);
QString customTitle(const AgentSession &card, const QHash<QString, QString> &customTitles);

/// A card goes with its hidden parent, and with the hidden project of the host application that runs it.
QList<AgentSession> visibleSessions(const QList<AgentSession> &cards, const QSet<QString> &hiddenIds,
                                    const QSet<QString> &hiddenProjects);

QString displayTitle(const AgentSession &card, const QHash<QString, QString> &customTitles = {});

} // namespace SessionIslandPrefsPolicy
