#pragma once

#include "Platform/Storage/FileStamp.h"
#include "Sessions/Discovery/CLI/CLIAgentProcess.h"
#include "Sessions/Discovery/CLI/CLITranscript.h"
#include "Sessions/Discovery/CLI/ConversationOwners.h"

#include <QHash>

/// Finds which process writes which session file, as most agents don't say so.
///
/// For all agents of one kind it first gathers what is known: the files that a process may have, by its folder (`add`),
/// sessions without a file (`addUnwritten`), and the conversation that an agent's window names (`tell`). Then `settle`
/// has `ConversationOwners` weigh that, and gives each process one file, or none where it isn't clear.
class TranscriptOwners
{
public:
    struct Session
    {
        StampedFile file;
        CLITranscript transcript;
        bool isCutOff = false; ///< its last turn ended with its process, and it was taken up again
    };

    struct Found
    {
        QHash<int, Session> byPid;
        QMultiHash<int, Session> unclear; ///< what one of several agents may have, each under the id of one of these
    };

    explicit TranscriptOwners(const ScanContext &scan) : m_scan(scan) {}

    /// What a session file tells. It is read again only if it has changed.
    static CLITranscript read(LiveAgentKind kind, const StampedFile &file, const ScanContext &scan);
    /// Whether the session is one of the process's folder, which may have got another name since.
    static bool isOfFolder(const CLIAgentProcess &process, const CLITranscript &transcript, const ScanContext &scan);
    static QString conversationName(LiveAgentKind kind, const QString &id);

    /// The process may have that session, and has it if its command names it.
    void add(const CLIAgentProcess &process, const Session &session, const QDateTime &openedAt, bool isNamed);
    /// A session that has no file yet.
    void addUnwritten(const ConversationOwners::Conversation &conversation);
    /// The process shows the conversation of that name.
    void tell(int pid, const QString &name) { m_told.insert(pid, name); }

    Found settle(const QList<CLIAgentProcess> &processes) const;

private:
    const ScanContext &m_scan;
    QHash<QString, Session> m_sessions; // by name, as are the conversations
    QHash<QString, ConversationOwners::Conversation> m_conversations;
    QHash<int, QString> m_told; // by process id
};
