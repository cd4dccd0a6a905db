#pragma once

#include "Sessions/AgentSession.h"
#include "Sessions/Hosts/SessionHostApp.h"

#include <QSet>
#include <QUrl>

/// Sessions that a host application runs.
namespace SessionHostAppPolicy {

/// Where Crewhall keeps its work.
struct House
{
    QString home;
    QString folder;
    QSet<QString> projectSlugs; ///< in lower case
};

QString defaultHouseDir(SessionHostApp host, const QString &home);
/// The only function here that looks at the disk. It belongs with the scan, off the main thread.
House readHouse(const QString &home);

/// Only Crewhall is known by its folders.
std::optional<SessionHostApp> hostApp(const QString &cwd, const QString &houseDir, const QString &home);
std::optional<SessionHostApp> hostApp(const AgentSession &card, const House &house);
bool isHerdrSurface(const AgentSession &card);
/// The address that opens a host's own card, if it has one.
std::optional<QUrl> focusURL(const AgentSession &card);

/// The ordinary cards, then for each host a card of its own and those of its agents.
QList<AgentSession> fold(const QList<AgentSession> &cards, const House &house);
/// Makes the hosts' cards anew from the children that are there. One card for each id is left, in its place.
QList<AgentSession> rollupParents(const QList<AgentSession> &cards, const QString &home);

} // namespace SessionHostAppPolicy
