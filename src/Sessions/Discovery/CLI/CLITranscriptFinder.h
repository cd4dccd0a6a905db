#pragma once

#include "Platform/Storage/FileStamp.h"
#include "Sessions/Discovery/CLI/CLIAgentProcess.h"
#include "Sessions/Discovery/CLI/CLITranscript.h"

#include <QHash>

/// Neither Codex nor Pi says which process writes which file: `ConversationOwners` finds that out.
namespace CLITranscriptFinder {

struct Found
{
    StampedFile file;
    CLITranscript transcript;
    QString folder = {}; ///< where the agent works, if its terminal tells; its process may have another
};

/// What a session file of Codex or Pi tells. It is read again only if it has changed.
CLITranscript read(LiveAgentKind kind, const StampedFile &file, const ScanContext &scan);

/// The sessions of a tool as far back as the scan looks, open or not.
QList<Found> recent(LiveAgentKind kind, const ScanContext &scan);

/// What Codex's sessions are called, by their ids.
QHash<QString, QString> codexNames(const QString &codexFolder, const ScanContext &scan);

struct Conversations
{
    QHash<int, Found> byPid;
    QMultiHash<int, Found> unclear; ///< what one of several agents may have, each under the id of one of these
};

Conversations find(QList<CLIAgentProcess> processes, const ScanContext &scan);

} // namespace CLITranscriptFinder
