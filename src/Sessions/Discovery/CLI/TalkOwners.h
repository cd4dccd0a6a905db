#pragma once

#include <QDateTime>
#include <QHash>
#include <QList>

struct DiscoveryCaches;

/// Which agent has which conversation, where neither says so. Every begin of one, every return to it and every prompt is a
/// step that one agent took, when it started or was typed into. Where that may have been several, none has it.
namespace TalkOwners {

struct Agent
{
    int pid = 0;
    QString key; ///< names the process for good
    QDateTime startedAt;
    QDateTime untouchedSince; ///< invalid if not known
};

struct Talk
{
    QString name;
    QDateTime begunAt;
    QDateTime usedAt; ///< the last step that is known
    QDateTime writtenAt; ///< by the agent
    QList<int> possible; ///< agents, by their folders
    QList<int> named = {}; ///< agents whose command names it
};

/// By process id, the name of the one that it is sure to have. `shown` is what their terminals show, empty for a new one.
QHash<int, QString> find(const QList<Agent> &agents, QList<Talk> talks, const QHash<int, QString> &shown,
                         DiscoveryCaches &caches);

} // namespace TalkOwners
