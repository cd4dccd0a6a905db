#pragma once

#include "Platform/FileStamp.h"
#include "Sessions/SessionAgentStatus.h"
#include "Sessions/SessionChatMessage.h"

#include <QJsonValue>

#include <chrono>

/// What the transcripts of several agents have in common.
namespace Transcripts {

/// The words in a message's content, which is a text or a list of blocks; empty if it has none.
QString extractTextContent(const QJsonValue &content);

/// A working folder as the name of a folder: spaces, "/" and all beyond ASCII become "-".
QString claudeProjectDirEncoded(const QString &cwd);
/// The same as today's tools do it: all but ASCII letters and digits becomes "-".
QString strictlyEncoded(const QString &cwd);

/// A file last written well before a process started belongs to an earlier session.
bool mayBelongToProcess(const FileStamp &stamp, const std::optional<QDateTime> &startedAt);
std::optional<StampedFile> findMostRecentJSONLFile(const QString &folder, const std::optional<QDateTime> &after = {});

/// An agent is at work for a while after the user had the last word.
SessionAgentStatus cursorStatusFromMessages(const QList<SessionChatMessage> &messages, std::chrono::milliseconds age);

} // namespace Transcripts
