#pragma once

#include "App/Activity/ActivityLine.h"
#include "Platform/Published.h"

#include <chrono>

/// The status line, and the list of what has happened lately.
class ActivityState : public QObject
{
    Q_OBJECT
    PUBLISHED(QString, statusMessage, setStatusMessage, QStringLiteral("Starting…"))
    PUBLISHED(QList<ActivityLine>, activityLines, setActivityLines) ///< the newest first

public:
    void pushActivity(ActivityKind kind, const QString &title, const std::optional<QString> &detail = {});
    /// Shows `subject` and `news` as one status line, and clears it after `time` if it is still about that subject.
    void flashStatus(const QString &subject, const QString &news, std::chrono::milliseconds time);
};
