#pragma once

#include "Sessions/AgentSession.h"

/// What the cards of a host application are called. Its agents have names of teammates rather than of projects, and
/// each turn of one is a session.
namespace HostAppLabelPolicy {

struct ChildTitle
{
    QString title;
    std::optional<QString> subtitle;

    bool operator==(const ChildTitle &) const = default;
};

/// Empty for a blank path.
QString normalizedPath(const QString &path, const QString &home);

/// The "Kestrel" of "You are Kestrel, the reviewer".
std::optional<QString> teammateNameFromPrompt(const QString &prompt);
/// The "Ada" of "Hi, Ada here".
std::optional<QString> firstHereName(const QString &reply);
std::optional<QString> teammateName(const QList<SessionChatMessage> &messages);

/// "my_cool-app" becomes "My cool app".
QString prettySlug(const QString &folderName);
/// None for a card that keeps the names it has.
std::optional<ChildTitle> titledChild(const AgentSession &card, const QString &houseDir, const QString &home);
/// "2 agents · 1 live · Ada, Bo".
QString parentSubtitle(const QList<AgentSession> &children);

/// One card for each tool and teammate: the newest live one, or else the newest, in the place of the newest.
QList<AgentSession> collapseSiblingTurns(const QList<AgentSession> &cards);

} // namespace HostAppLabelPolicy
