#include "App/TalkState.h"

#include "Perf/PerfJourney.h"
#include "Platform/Platform.h"

constexpr qsizetype mostActivityLines = 24;

void TalkState::pushActivity(ActivityKind kind, const QString &title, const std::optional<QString> &detail)
{
    QList<ActivityLine> lines = activityLines().mid(0, mostActivityLines - 1);
    lines.prepend({.kind = kind, .title = title, .detail = detail, .at = Platform::current().clock->now()});
    setActivityLines(std::move(lines));
}

void TalkState::flashStatus(const QString &subject, const QString &news, std::chrono::milliseconds time)
{
    setStatusMessage(subject + news);
    Platform::current().clock->after(time, this, [this, subject] {
        if (statusMessage().startsWith(subject))
            setStatusMessage({});
    });
}

void TalkState::toggleListening()
{
    setStatusMessage(QStringLiteral("Talk isn't available yet"));
}

void TalkState::beginPushToTalk()
{
    PerfJourney::end(PerfJourney::ID::TalkArm);
    toggleListening();
}

#include "moc_TalkState.cpp"
