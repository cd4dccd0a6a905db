#pragma once

#include "Sessions/AgentSession.h"

#include <QHash>
#include <QSet>

/// What the user's tidying does to the cards.
namespace SessionIslandPrefsPolicy {

/// The form in which a hidden project is kept: its folder, or a name where there is none and in older files.
QString projectKey(const QString &project);
QString projectKey(const AgentSession &card);

/// A card goes with its hidden parent, and with the hidden project of the host application that runs it.
QList<AgentSession> visibleSessions(const QList<AgentSession> &cards, const QSet<QString> &hiddenIds,
                                    const QSet<QString> &hiddenProjects);

QString displayTitle(const AgentSession &card, const QHash<QString, QString> &customTitles = {});

} // namespace SessionIslandPrefsPolicy
