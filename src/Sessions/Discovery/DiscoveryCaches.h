#pragma once

#include "Sessions/Agents/Grok/GrokSummary.h"
#include "Sessions/Agents/Opencode/OpencodeLog.h"
#include "Sessions/Agents/Opencode/OpencodeStore.h"
#include "Sessions/Discovery/CLI/CLITranscript.h"
#include "Sessions/Discovery/CLI/ClosedCLIRetention.h"
#include "Sessions/Discovery/CLI/ConversationOwners.h"
#include "Sessions/Discovery/FileCache.h"
#include "Sessions/Projects/GitBranchReader.h"
#include "Sessions/SessionAgentStatus.h"
#include "Sessions/SessionChatMessage.h"

/// What the end of a transcript tells.
struct TranscriptTail
{
    QList<SessionChatMessage> messages;
    std::optional<QString> model;
    std::optional<QString> summaryCwd; ///< a working folder named in or beside it
    std::optional<QString> title = {}; ///< by which the tool itself lists the session
};

/// What the end of a log tells about the work going on.
struct StatusSignals
{
    int openCount = 0; ///< tool calls begun and not finished
    std::optional<QString> lastKind;
    std::optional<QString> lastRole;
    bool flag = false; ///< a turn has ended, and nothing has begun since
    std::optional<SessionAgentStatus> openTurn; ///< in a log that marks the end of each turn: what goes on until then
    std::optional<QDateTime> at; ///< of the last entry, where that matters
};

/// What became of the search for the folder after which a project of Cursor is named.
struct CursorWorkspaceSearch
{
    std::optional<QString> path;
    QDateTime searchedAt;
};

/// What one scan leaves to the next. Safe from any thread.
struct DiscoveryCaches
{
    FileCache<QStringList> folderEntries;
    FileCache<std::optional<GitBranchReader::Head>> heads;
    FileCache<TranscriptTail> transcripts;
    FileCache<GrokSummary> grokSummaries;
    FileCache<QStringList> cursorOpenFolders;
    BoundedCache<CursorWorkspaceSearch> cursorWorkspaces;
    OpencodeStore opencode;
    FileCache<QList<OpencodeLog::Run>> opencodeRuns;
    FileCache<std::optional<StatusSignals>> statusSignals;
    FileCache<std::optional<QString>> projectNames; ///< by transcripts and summaries
    FileCache<CLITranscript> cliTranscripts;
    FileCache<QHash<QString, QString>> codexTitles; ///< by the session's id
    ClosedCLIRetention closedCLISessions;
    BoundedCache<QString> cliCardIds; ///< ids of cards that were named after their process, by session file
    struct PaneTitle
    {
        QString title;
        QDateTime readAt;
    };
    BoundedCache<PaneTitle> paneTitles; ///< by agent
    BoundedCache<bool> startedCodexCalls; ///< calls whose command was seen to run, and so was approved
    BoundedCache<ConversationUse> conversationUses; ///< by conversation
    BoundedCache<int> orderedAgents; ///< process ids of agents that got an order, by the session file that shows it
    BoundedCache<QString> firstFolders; ///< where each process was first seen
    BoundedCache<QString> renamedFolders; ///< the later name by the former
};
