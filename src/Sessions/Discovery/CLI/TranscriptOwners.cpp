/*
 * Gathers session files and what is known of their conversations under one shared name, has
 * `ConversationOwners` assign the conversations to processes, and turns the names in its answer
 * back into files. `add` may be called for several processes with the same file, and each call
 * adds another candidate. `settle` changes none of what was gathered, but it updates the caches of
 * the scan. The processes given to it must have a start time.
 */
#include "Sessions/Discovery/CLI/TranscriptOwners.h"

#include "Platform/Storage/Paths.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/Transcripts.h"

using namespace Qt::StringLiterals;

CLITranscript TranscriptOwners::read(LiveAgentKind kind, const StampedFile &file, const ScanContext &scan)
{
    return scan.caches.cliTranscripts.get(file, AgentDriver::of(kind).read);
}

/// Whether the session began with the process, in a folder that has got another name or place since.
static bool hasMovedWith(const CLIAgentProcess &process, const CLITranscript &transcript, const ScanContext &scan)
{
    // One part of the path must have stayed: "/work/shop" may have become "/work/store" or
    // "/old/shop", but not "/old/store". If the old folder still exists, nothing has moved.
    const bool isLikely = Paths::parent(transcript.cwd) == Paths::parent(process.cwd)
        || Paths::lastComponent(transcript.cwd) == Paths::lastComponent(process.cwd);
    if (!ConversationOwners::isStart(transcript.begunAt, *process.startedAt) || !isLikely
        || FileStamp::of(transcript.cwd))
        return false;
    scan.caches.renamedFolders.store(transcript.cwd, process.cwd);
    return true;
}

bool TranscriptOwners::isOfFolder(const CLIAgentProcess &process, const CLITranscript &transcript,
                                  const ScanContext &scan)
{
    return scan.currentFolder(transcript.cwd) == process.cwd || hasMovedWith(process, transcript, scan);
}

QString TranscriptOwners::conversationName(LiveAgentKind kind, const QString &id)
{
    return LiveAgentKinds::sessionSource(kind) + u':' + id;
}

void TranscriptOwners::add(const CLIAgentProcess &process, const Session &session, const QDateTime &openedAt,
                           bool isNamed)
{
    // A sub-agent's file is no conversation that a process could show.
    if (session.transcript.isSubagent)
        return;
    const QString name = conversationName(process.kind, Transcripts::conversationId(session.file.path));
    // Strictly newer, because the same file comes again for another process and must get through
    // to add that process below.
    if (const auto known = m_sessions.constFind(name);
        known != m_sessions.cend() && known->file.stamp.mtime() > session.file.stamp.mtime())
        return; // of a session's files the newest counts
    m_sessions.insert(name, session);
    // An entry that exists is updated, so `possible` and `named` keep the processes of earlier
    // calls.
    ConversationOwners::Conversation &conversation = m_conversations[name];
    conversation.name = name;
    conversation.begunAt = session.transcript.begunAt;
    conversation.openedAt = openedAt;
    conversation.writtenAt = session.file.stamp.mtime();
    conversation.asks = session.transcript.heldCall.has_value();
    conversation.possible << process.pid;
    // A process that is on record as having taken an order in this file counts like one whose
    // command names it.
    if (isNamed || m_scan.caches.orderedAgents.find(session.file.path) == process.pid)
        conversation.named << process.pid;
}

void TranscriptOwners::addUnwritten(const ConversationOwners::Conversation &conversation)
{
    m_conversations.insert(conversation.name, conversation);
}

TranscriptOwners::Found TranscriptOwners::settle(const QList<CLIAgentProcess> &processes) const
{
    QList<ConversationOwners::Agent> agents;
    for (const CLIAgentProcess &process : processes) {
        // No entry means that nothing is known, while an empty name says that the agent shows a
        // new conversation.
        const auto told = m_told.constFind(process.pid);
        agents << ConversationOwners::Agent{process.pid, process.key, *process.startedAt,
                                            told == m_told.cend() ? std::nullopt : std::optional(*told)};
    }
    const ConversationOwners::Owners owners =
        ConversationOwners::find(agents, m_conversations.values(), m_scan.now, m_scan.caches);
    Found found;
    for (const auto &[pid, name] : owners.conversations.asKeyValueRange()) {
        // A conversation without a file gives no session, but it had to take part, so that its
        // process isn't given an older file.
        const auto session = m_sessions.constFind(name);
        if (session == m_sessions.cend())
            continue;
        const QDateTime startedAt = std::ranges::find(agents, pid, &ConversationOwners::Agent::pid)->startedAt;
        // With a start at 12:00:00, a file last written at 11:59:58 is cut off: this process
        // hasn't written to it yet. One from 11:59:59 is not, as times may differ by a second.
        found.byPid.insert(pid, *session)->isCutOff = startedAt.addSecs(-1) > session->file.stamp.mtime();
    }
    for (const auto &[name, pid] : owners.unclear.asKeyValueRange()) {
        if (const auto session = m_sessions.constFind(name); session != m_sessions.cend())
            found.unclear.insert(pid, *session);
    }
    return found;
}
