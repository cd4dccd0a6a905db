#pragma once

#include "Sessions/SessionAgentStatus.h"
#include "Sessions/SessionChatMessage.h"

#include <QDateTime>
#include <QList>

#include <optional>

/// One session of a coding agent: a card of the island.
struct AgentSession
{
    Q_GADGET
    Q_PROPERTY(QString id MEMBER id)
    Q_PROPERTY(QString projectName MEMBER projectName)
    Q_PROPERTY(QString gitBranch READ gitBranchText)
    Q_PROPERTY(QString sourceLabel READ sourceLabel)
    Q_PROPERTY(bool isSubagent READ isSubagent)

public:
    QString id; ///< components with ":" between them, the session's own key last
    QString source; ///< the agent or host, as a word in lower case
    QString cwd;
    QString projectName;
    std::optional<QString> gitBranch;
    bool gitIsWorktree = false;
    std::optional<QString> model;
    SessionAgentStatus status = SessionAgentStatus::Idle;
    QList<SessionChatMessage> recentMessages;
    QDateTime lastActivity = distantPast();
    std::optional<QString> transcriptPath;
    std::optional<int> cliPid;
    std::optional<QString> parentSessionId;
    std::optional<QString> subtitle;
    std::optional<QString> hostAppBundleID;
    QString projectFolder; ///< of the project that `projectName` names; empty if that is another name

    bool operator==(const AgentSession &) const = default;

    static constexpr QStringView velmoraBotBundleID = u"com.zuredadev.sand";
    /// In place of an unknown time: earlier than all others, and safe to reckon with.
    static QDateTime distantPast();

    QString sourceLabel() const;
    /// "<1m", "59m", "48h".
    QString timeAgo(const QDateTime &now) const;
    QString shortId() const;

    bool isBusy() const { return SessionAgentStatuses::isBusy(status); }
    bool isSubagent() const;
    /// The persona's own card, or one below that.
    bool isPersonaCard() const;
    /// Groups the sessions of a host application, or stands for one.
    bool isHostAppCard() const;
    /// Stands below the card of a host application.
    bool isHostedByApp() const;
    bool isVelmoraBotActivity() const;

    QString gitBranchText() const { return gitBranch.value_or(QString()); }
    QString modelText() const { return model.value_or(QString()); }
    QString statusText() const { return SessionAgentStatuses::rawValue(status); }
    QString transcriptPathText() const { return transcriptPath.value_or(QString()); }
    int cliPidOrZero() const { return cliPid.value_or(0); }
    QString parentSessionIdText() const { return parentSessionId.value_or(QString()); }
    QString subtitleText() const { return subtitle.value_or(QString()); }
};
