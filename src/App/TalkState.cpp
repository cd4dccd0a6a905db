/*
 * Derives what the UI shows of Talk from the stored status, and keeps the activity list and the
 * passing status messages. The queries combine several flags and change none of them.
 */
#include "App/TalkState.h"

#include "App/AppState.h"
#include "App/PresentationState.h"
#include "Perf/PerfJourney.h"
#include "Platform/Platform.h"

constexpr qsizetype mostActivityLines = 24;

void TalkState::pushActivity(ActivityKind kind, const QString &title, const std::optional<QString> &detail)
{
    // Keeps the 23 newest, so that with the new one in front there are 24 at most.
    QList<ActivityLine> lines = activityLines().mid(0, mostActivityLines - 1);
    lines.prepend({.kind = kind, .title = title, .detail = detail, .at = Platform::current().clock->now()});
    setActivityLines(std::move(lines));
}

void TalkState::flashStatus(const QString &subject, const QString &news, std::chrono::milliseconds time)
{
    setStatusMessage(subject + news);
    Platform::current().clock->after(time, this, [this, subject] {
        // A message on another subject that has come meanwhile isn't wiped.
        if (statusMessage().startsWith(subject))
            setStatusMessage({});
    });
}

AgentStatus TalkState::islandActivityStatus() const
{
    return status() == AgentStatus::Listening && !voiceInputActive() ? AgentStatus::Idle : status();
}

bool TalkState::talkShowsStop() const
{
    const bool isAnswering = isPushToTalkTurnInFlight() || status() == AgentStatus::Speaking;
    const bool listensOpenly =
        isListening() && m_app.presentation()->voiceBackend() != BrillhavenSettings::VoiceBackend::Rivudero;
    // Once `pttAnswerReady` is set, an answer no longer counts, even while it is spoken. With a
    // backend other than Rivudero, listening alone is enough.
    return voiceInputActive() || (isAnswering && !pttAnswerReady()) || listensOpenly;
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
