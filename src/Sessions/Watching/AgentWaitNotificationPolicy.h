#pragma once

#include <QString>

/// What the user is told when a coding agent waits for an answer.
namespace AgentWaitNotificationPolicy {

QString clippedProjectName(const QString &projectName);
QString waitingSentence(const QString &sourceLabel, const QString &projectName);

} // namespace AgentWaitNotificationPolicy
