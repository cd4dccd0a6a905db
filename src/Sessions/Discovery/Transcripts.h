#pragma once

#include "Platform/Storage/FileStamp.h"
#include "Sessions/AgentSession.h"

#include <QJsonValue>

#include <chrono>

class ScanContext;

/// What the transcripts of several agents have in common.
namespace Transcripts {

/// The words in a message's content, which is a text or a list of blocks; empty if it has none.
QString extractTextContent(const QJsonValue &content);

/// An agent's answer of more than `limit` characters loses its middle: what it advises or asks stands at the end.
QString shortened(const QString &answer, qsizetype limit);

/// Where there is room for few words, explanations would crowd out the later choices.
enum class Choices { Named, Explained };
/// A question of an agent's dialog, with its choices below it, one a line; empty if it has no words.
QString questionWithChoices(const QJsonValue &question, Choices choices = Choices::Named);

/// What stands between "<user_query>" and its end; the whole text if there is no such pair.
QString userQuery(const QString &text);

/// Whether a tool wrote this in the user's name. Users may begin with a tag too: "<nav> covers the page".
bool isInjected(const QString &text);

/// A small file of another program; undefined if anything is wrong with it.
QJsonValue readJson(const QString &path);
std::optional<QDateTime> isoTime(const QJsonValue &text);

/// The name of a transcript without ".jsonl"; empty for any other file.
QString sessionId(const StampedFile &transcript);
/// The id at the end of a transcript's name, of 36 characters: Codex and Pi write the time before it.
QString conversationId(const QString &transcriptPath);
/// Whether an id from a file can be put into a path without leading elsewhere.
bool isFileName(const QString &id);

/// A working folder as older tools name a folder after it: spaces, "/" and all beyond ASCII become "-".
QString claudeProjectDirEncoded(const QString &cwd);
/// A working folder as today's tools name a folder after it: all but ASCII letters and digits becomes "-".
QString strictlyEncoded(const QString &cwd);

/// A file last written well before a process started belongs to an earlier session.
bool mayBelongToProcess(const FileStamp &stamp, const std::optional<QDateTime> &startedAt);
std::optional<StampedFile> findMostRecentJSONLFile(const ScanContext &scan, const StampedFile &folder,
                                                   const std::optional<QDateTime> &after = {});

/// An agent is at work for a while after the user had the last word.
SessionAgentStatus cursorStatusFromMessages(const QList<SessionChatMessage> &messages, std::chrono::milliseconds age);

/// For an agent that is known to wait for the user, although its transcript does not show it.
void markAsWaiting(AgentSession &card, const QDateTime &since = {});
/// The id of a line that asks: it stays at every reading, and is another one when the same words ask again.
QUuid idOfAsk(const QDateTime &since);
/// For an agent that no longer asks what its transcript leaves open: those lines stay, without an id.
void withdrawQuestions(AgentSession &card);
/// Adds the card unless its session has one.
void addIfNew(QList<AgentSession> &cards, const std::optional<AgentSession> &card);

} // namespace Transcripts
