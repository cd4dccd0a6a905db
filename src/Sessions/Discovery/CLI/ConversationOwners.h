#pragma once

#include <QDateTime>
#include <QHash>
#include <QSet>
#include <QStringList>

#include <optional>

struct DiscoveryCaches;

/// Which agent has which conversation. Where that is not clear, none has it.
namespace ConversationOwners {

struct Agent
{
    int pid = 0;
    QString key; ///< names the process for good
    QDateTime startedAt;
    std::optional<QString> told = {}; ///< the conversation that its window or log names; empty for a new one
};

struct Conversation
{
    QString name;
    QDateTime begunAt;
    QDateTime openedAt = {}; ///< when it was last opened, if the tool notes that
    QDateTime writtenAt;
    bool asks = false; ///< its agent asks the user something, and so shows it on a screen
    bool mayBeElsewhere = false; ///< its folder is not known yet
    QSet<int> possible = {}; ///< process ids of the agents that may have it, by their folders
    QSet<int> named = {}; ///< process ids of the agents that were started with it, or took up an order there
};

struct Owners
{
    QHash<int, QString> conversations; ///< by process id
    QHash<QString, int> unclear; ///< conversations that one of several agents may have, each with one of those
};

Owners find(const QList<Agent> &agents, QList<Conversation> conversations, const QDateTime &now,
            DiscoveryCaches &caches);

/// Whether the agent began with the conversation, as nothing else begins so soon after its start.
bool isStart(const QDateTime &conversationBegun, const QDateTime &agentStarted);

} // namespace ConversationOwners

/// When somebody last began a conversation or went back to it.
struct ConversationUse
{
    QDateTime at;
    QDateTime openedAt = {}; ///< as the tool noted it then
    QStringList agents = {}; ///< keys of the agents of which one did so
    QDateTime seenAt = {}; ///< when all of these were last seen to run
};
