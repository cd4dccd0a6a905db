#pragma once

#include "Platform/Storage/FileStamp.h"
#include "Sessions/LiveAgentKind.h"

class ScanContext;

/// Where Grok or OpenGrok keeps its sessions: a group for each working folder, and in it a folder for each session.
struct GrokFamilyHome
{
    LiveAgentKind kind;
    QString home;

    static QList<GrokFamilyHome> grokFamilyHomes(const ScanContext &scan);

    QList<int> findGrokFamilyPids(const ScanContext &scan) const;

    QList<StampedFile> groups() const;
    /// The session folders of one working folder.
    QList<StampedFile> sessionsOf(const QString &cwd) const;
    /// Empty if there is none. `cwd` may be empty or wrong.
    QString grokSessionDirectory(const QString &cwd, const QString &sessionId) const;

    /// The working folder of a group; empty if it can't be told.
    static QString decodeGrokSessionCwd(const StampedFile &group);
    /// Whether the group belongs to Crewhall's own workspace.
    static bool isCrewhallSessionGroup(const StampedFile &group);

private:
    QString groupOf(const QString &cwd) const;
};
