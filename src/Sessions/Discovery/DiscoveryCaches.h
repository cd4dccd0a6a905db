#pragma once

#include "Sessions/Discovery/CLI/CLITranscript.h"
#include "Sessions/Discovery/CLI/ClosedCLIRetention.h"
#include "Sessions/Discovery/FileCache.h"
#include "Sessions/SessionChatMessage.h"

/// What the end of a transcript tells.
struct TranscriptTail
{
    QList<SessionChatMessage> messages;
    std::optional<QString> model;
    std::optional<QString> summaryCwd; ///< a working folder named in or beside it
};

/// What the end of a log tells about the work going on.
struct StatusSignals
{
    int openCount = 0; ///< tool calls begun and not finished
    std::optional<QString> lastKind;
    std::optional<QString> lastRole;
    bool flag = false; ///< a turn has ended, and nothing has begun since
};

/// What one scan leaves to the next. Safe from any thread.
struct DiscoveryCaches
{
    FileCache<TranscriptTail> transcripts;
    FileCache<std::optional<StatusSignals>> statusSignals;
    FileCache<std::optional<QString>> projectNames; ///< by transcripts and summaries
    FileCache<CLITranscript> cliTranscripts;
    ClosedCLIRetention closedCLISessions;
};
