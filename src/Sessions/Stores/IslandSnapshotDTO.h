#pragma once

#include "Sessions/AgentSession.h"

#include <QJsonObject>

/// What is kept of a card from one launch to the next.
struct PersistedSessionDTO
{
    QString id;
    QString source;
    QString cwd;
    QString projectName;
    std::optional<QString> gitBranch;
    bool gitIsWorktree = false;
    std::optional<QString> model;
    QString status;
    QDateTime lastActivity;
    std::optional<QString> transcriptPath;
    std::optional<QString> recentUser;
    std::optional<QString> recentAssistant;
    std::optional<QString> subtitle;
    std::optional<QString> projectFolder;

    static PersistedSessionDTO of(const AgentSession &card);
    AgentSession toCard() const;

    static std::optional<PersistedSessionDTO> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
};

/// The file of the island's last cards.
struct IslandSnapshotDTO
{
    QDateTime savedAt;
    QList<PersistedSessionDTO> sessions;

    static std::optional<IslandSnapshotDTO> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
};
