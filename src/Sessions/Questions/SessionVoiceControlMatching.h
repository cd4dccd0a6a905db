#pragma once

#include "Sessions/AgentSession.h"

#include <QHash>

/// Which cards a spoken query means.
namespace SessionVoiceControl {

/// The titles that the user gave to cards, by their ids.
using CustomTitles = QHash<QString, QString>;
CustomTitles currentCustomTitles();
/// The title that the user gave to the card, else its project's name; fit to be spoken.
QString spokenName(const AgentSession &card, const CustomTitles &titles = currentCustomTitles());

/// "Packages api", "acme packages api" and "acme api" for an agent in acme/packages/api.
QStringList namesOfSubfolder(const AgentSession &card);

/// The cards that a query names, best first: by id, short id, folder, title, project, branch, kind of agent, or several
/// of these. All that it names must hold: "the Codex in lantern" is no other agent there and no Codex elsewhere.
/// A query that names nothing ("it", "the session") matches nothing. The cards may belong to several projects.
QList<AgentSession> match(const QString &query, const QList<AgentSession> &sessions,
                          const CustomTitles &titles = currentCustomTitles());
/// Best first, without sub-agents, children and the persona's own cards unless there are no others.
QList<AgentSession> rankMatches(QList<AgentSession> matches, const QString &query);

/// Looser than `match`, for whole sentences and only to read from: the cards whose project or title occurs anywhere
/// in the text, else those of an agent that it names.
QList<AgentSession> mentionedIn(const QString &text, const QList<AgentSession> &sessions,
                                const CustomTitles &titles = currentCustomTitles());

} // namespace SessionVoiceControl
