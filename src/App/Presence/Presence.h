#pragma once

#include "Desktop/MacActionResult.h"
#include "Island/AgentStatus.h"
#include "Platform/Force.h"
#include "Platform/Published.h"

/// What the assistant is seen and heard to do, for whatever has it do that. The talk itself stands above.
class Presence : public QObject
{
    Q_OBJECT
    PUBLISHED(AgentStatuses::AgentStatus, status, setStatus, AgentStatus::Offline)
    PUBLISHED(QString, partialTranscript, setPartialTranscript)
    PUBLISHED(QString, lastTranscript, setLastTranscript)
    PUBLISHED(QString, lastSaidDebug, setLastSaidDebug)
    PUBLISHED(QString, replyText, setReplyText)
    PUBLISHED(bool, isListening, setIsListening)
    PUBLISHED(bool, pttAnswerReady, setPttAnswerReady) ///< from when the reply is shown, before it is spoken
    PUBLISHED(bool, realtimeReady, setRealtimeReady)
    PUBLISHED_OPTIONAL(QString, voicePreviewPlaying, setVoicePreviewPlaying)

    PUBLISHED(QString, activeIntern, setActiveIntern, QStringLiteral("sora"))
    PUBLISHED(QString, expressionEvent, setExpressionEvent, QStringLiteral("lifecycle:start"))
    PUBLISHED(QString, avatarAnim, writeAvatarAnim, QStringLiteral("idle_loop"))

    Q_PROPERTY(bool voiceInputActive READ voiceInputActive NOTIFY talkFlagsChanged)

public:
    virtual bool voiceInputActive() const = 0;
    virtual bool talkTurnBusy() const = 0;
    virtual bool isRecordingHeldTalk() const = 0;
    virtual bool isPushToTalkTurnInFlight() const = 0;
    /// Nothing is being announced, and no realtime talk is on.
    virtual bool isFreeToAnnounce() const = 0;
    /// One of the flags of the talk may have changed.
    Q_SIGNAL void talkFlagsChanged();

    /// For a typed or remote turn. While somebody speaks, that goes on being shown.
    virtual void showTurnStatus(AgentStatus status) = 0;
    /// For when the talk has nothing more to do: what a typed or remote turn does, if one runs.
    virtual AgentStatus restingStatus() const = 0;
    /// A celebration ends by itself, and before that only by force.
    virtual void setAvatarAnim(const QString &name, Force force = Force::No) = 0;
    /// Unless the user wants silence or is in a talk turn.
    virtual void announceIfAllowed(const QString &text) = 0;
    virtual void speakAnnouncement(const QString &text) = 0;
    /// Adds nothing to the chat, which has the reply already.
    virtual void speakShownReply(const QString &spoken) = 0;
    /// Ends the talk turn, be it spoken or being answered.
    virtual void hardCancelTalk() = 0;
    /// Ends whatever is being said.
    virtual void silence() = 0;
    /// For a spoken question that was answered outside its turn: says what the chat shows already.
    virtual void speakLateReply(const QString &spoken) = 0;
    virtual void stopVoicePreview() = 0;
    virtual MacActionResult configureZuveZurez(const std::optional<QString> &ttsProfile,
                                               const std::optional<QString> &ttsEndpoint,
                                               const std::optional<QString> &voiceBackend,
                                               const std::optional<QString> &animeVoiceRef) = 0;
};
