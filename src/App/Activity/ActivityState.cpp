#include "App/Activity/ActivityState.h"

#include "Platform/Platform.h"

constexpr qsizetype mostActivityLines = 24;

void ActivityState::pushActivity(ActivityKind kind, const QString &title, const std::optional<QString> &detail)
{
    QList<ActivityLine> lines = activityLines().mid(0, mostActivityLines - 1);
    lines.prepend({.kind = kind, .title = title, .detail = detail, .at = Platform::current().clock->now()});
    setActivityLines(std::move(lines));
}

void ActivityState::flashStatus(const QString &subject, const QString &news, std::chrono::milliseconds time)
{
    setStatusMessage(subject + news);
    Platform::current().clock->after(time, this, [this, subject] {
        if (statusMessage().startsWith(subject))
            setStatusMessage({});
    });
}

#include "moc_ActivityState.cpp"
