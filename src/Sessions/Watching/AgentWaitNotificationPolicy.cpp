#include "Sessions/Watching/AgentWaitNotificationPolicy.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

QString AgentWaitNotificationPolicy::clippedProjectName(const QString &projectName)
{
    return Text::clipped(projectName.trimmed(), 80);
}

QString AgentWaitNotificationPolicy::waitingSentence(const QString &sourceLabel, const QString &projectName)
{
    return u"%1 on %2 is waiting for you."_s.arg(sourceLabel, clippedProjectName(projectName));
}
