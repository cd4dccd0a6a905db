#pragma once

#include <QDateTime>
#include <QHash>
#include <QSet>
#include <QStringList>

#include <optional>

struct DiscoveryCaches;

/// Which agent has which conversation. Where that is not clear, none has it.
namespace TalkOwners {

struct Agent
{
    int pid = 0;
    QString key; ///< names the process for good
    QDateTime startedAt;
    std::optional<QString> told = {}; ///< by its window or log: the talk that it has, empty for a new one
};

struct Talk
{
    QString name;
    QDateTime begunAt;
    QDateTime openedAt = {}; ///< the last time, if the tool notes that
    QDateTime writtenAt;
    bool asks = false; ///< the user, and so is on a screen
    bool mayBeElsewhere = false; ///< its folder is not known yet
    QSet<int> possible = {}; ///< agents, by their folders
    QSet<int> named = {}; ///< agents that were started with it, or took up an order there
};

struct Owners
{
    QHash<int, QString> talks; ///< by process id
    QHash<QString, int> unclear; ///< talks that one of several agents may have, each with one of those
};

Owners find(const QList<Agent> &agents, QList<Talk> talks, const QDateTime &now, DiscoveryCaches &caches);

/// Whether the agent began with the talk, as nothing else begins so soon after its start.
bool isStart(const QDateTime &talkBegun, const QDateTime &agentStarted);

} // namespace TalkOwners

/// When somebody last began a talk or went back to it.
struct TalkUse
{
    QDateTime at;
    QDateTime openedAt = {}; ///< as the tool noted it then
    QStringList agents = {}; ///< it was one of these
    QDateTime seenAt = {}; ///< when they were last seen to run
};
