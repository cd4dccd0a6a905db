#pragma once

#include "Island/AgentStatus.h"
#include "Platform/DelayedWork.h"
#include "Platform/Force.h"
#include "Platform/Published.h"
#include "Voice/TalkSurface.h"

class AppState;

/// What the assistant hears, says and is seen to do.
class TalkState : public QObject
{
    Q_OBJECT
    PUBLISHED(AgentStatuses::AgentStatus, status, setStatus, AgentStatus::Offline)
    PUBLISHED(QString, partialTranscript, setPartialTranscript)
    PUBLISHED(QString, lastTranscript, setLastTranscript)
    PUBLISHED(QString, lastSaidDebug, setLastSaidDebug)
    PUBLISHED(QString, replyText, setReplyText)
    PUBLISHED(bool, isListening, setIsListening)
    PUBLISHED(bool, pttAnswerReady, setPttAnswerReady)
    PUBLISHED(bool, realtimeReady, setRealtimeReady)
    PUBLISHED_OPTIONAL(QString, voicePreviewPlaying, setVoicePreviewPlaying)

    PUBLISHED(QString, activeIntern, setActiveIntern, QStringLiteral("sora"))
    PUBLISHED(QString, expressionEvent, setExpressionEvent, QStringLiteral("lifecycle:start"))
    PUBLISHED(QString, avatarAnim, writeAvatarAnim, QStringLiteral("idle_loop"))

public:
    explicit TalkState(AppState &app) : m_app(app) {}

    TalkSurface talkSurface = TalkSurface::Island;

    /// A celebration ends by itself, and before that only by force.
    void setAvatarAnim(const QString &name, Force force = Force::No);
    /// Unless the user wants silence or is in a talk turn.
    void announceIfAllowed(const QString &text);

    /// `status`, but listening only while somebody is really heard.
    AgentStatus islandActivityStatus() const;
    bool talkShowsStop() const;

    // There is no voice session yet that could record or answer: starting one says so, and there is none to end.
    Q_INVOKABLE void toggleListening();
    void beginPushToTalk();
    void endPushToTalk() {}
    void discardPushToTalk() {}
    void handleProcessingCancelTap() {}
    void hardCancelTalk() {}
    bool voiceInputActive() const { return false; }
    bool isRecordingHeldTalk() const { return false; }
    bool isPushToTalkTurnInFlight() const { return false; }
    bool talkTurnBusy() const { return false; }
    void speakAnnouncement(const QString &) {}
    void stopVoicePreview() { setVoicePreviewPlaying({}); }

private:
    void celebrate();

    DelayedWork m_celebrateClearTask;
    AppState &m_app;
};
