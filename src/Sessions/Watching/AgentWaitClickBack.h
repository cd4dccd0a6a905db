/*
 * Holds the category and key that a wait notification carries, and reads the session id back from
 * its user info.
 */
#pragma once

#include <QMap>
#include <QString>

#include <optional>

/// How a notification says which session waits.
namespace AgentWaitClickBack {

inline const QString category = QStringLiteral("bh.agent-wait");
inline const QString sessionIdKey = QStringLiteral("bh.agentWait.sessionId");

inline std::optional<QString> sessionId(const QMap<QString, QString> &userInfo)
{
    // A missing key and a blank value both give no id.
    const QString id = userInfo.value(sessionIdKey).trimmed();
    return id.isEmpty() ? std::nullopt : std::optional(id);
}

} // namespace AgentWaitClickBack
