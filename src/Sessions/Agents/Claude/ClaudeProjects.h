#pragma once

#include "Platform/Storage/FileStamp.h"
#include "Sessions/Discovery/DiscoveryCaches.h"

/// The folder "projects" of Claude Code: a folder for each working folder, and in it a transcript for each session.
namespace ClaudeProjects {

QString folderOf(const QString &root, const QString &cwd);
std::optional<StampedFile> findTranscript(const QString &root, const QString &cwd, const QString &sessionId);

/// A guess: every "-" is taken for a "/".
std::optional<QString> decodeClaudeProjectPath(const QString &name, const QString &home);

/// `summaryCwd` is the working folder after which the transcript's folder is named, if its last lines tell.
TranscriptTail parseClaudeTranscriptUncached(const QString &path);

/// What exactly a Claude asks to be allowed since then. None if it may be a helper that asks: each has a file of its own,
/// last written when it called its tool.
std::optional<QString> requestIn(const QString &transcript, const QDateTime &since);

} // namespace ClaudeProjects
