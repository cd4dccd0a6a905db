#pragma once

#include "App/Activity/StatusHold.h"
#include "Desktop/MacActionResult.h"
#include "Island/AgentStatus.h"
#include "Platform/DelayedWork.h"
#include "Platform/Force.h"
#include "Platform/Published.h"
#include "Platform/StopScope.h"
#include "Voice/Talk/ActiveVoiceBackend.h"
#include "Voice/TalkSurface.h"

#include <QCoroTask>
#include <QDateTime>

#include <chrono>
#include <memory>

class AnnouncementSpeaker;
class AppState;
class GPTRealtimeSession;
class HeldTalkSession;
class LocalPTTVoiceSession;
class NextQuestion;
class RealtimeWiring;
class RivuderoSession;
class SpeechActivityGate;
class TalkLevels;
class TalkSessions;
class TalkTurn;
class VoiceChoices;

/// What the assistant hears, says and is seen to do; and the ways into a spoken turn and out of it.
class TalkState : public QObject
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

    Q_PROPERTY(bool talkShowsStop READ talkShowsStop NOTIFY talkFlagsChanged)
    Q_PROPERTY(bool talkSends READ talkSends NOTIFY talkFlagsChanged)
    Q_PROPERTY(bool isRecordingHeldTalk READ isRecordingHeldTalk NOTIFY talkFlagsChanged)

public:
    enum class Minimize { No, Yes };

    explicit TalkState(AppState &app);
    ~TalkState() override;

    /// One of the flags of the talk may have changed.
    Q_SIGNAL void talkFlagsChanged();

    TalkSurface talkSurface = TalkSurface::Island;
    QDateTime sleepArmedAfter; ///< sleep phrases count from then on

    LocalPTTVoiceSession &localPTT() const;
    RivuderoSession &rivudero() const;
    GPTRealtimeSession &realtime() const;
    /// None before the start.
    RealtimeWiring *realtimeWiring() const;
    AnnouncementSpeaker &announcer() const;
    SpeechActivityGate &speechActivityGate() const;
    TalkTurn &turn() const { return *m_turn; }
    TalkLevels &levels() const { return *m_levels; }
    VoiceChoices &voice() const { return *m_voice; }

    void start();
    /// For the program's end: silence, and no line about it.
    void stop();

    /// While a question is under way, it records the next one, unless that proves to be a mere tap. What a click has
    /// begun goes on, and the key's release sends all of it.
    void beginPushToTalk(TalkSurface surface);
    /// Asks a question that was recorded beforehand, and deletes the file.
    void askRecorded(const QString &wavPath, const QDateTime &saidAt);
    /// `held` by the time stamps of the keys. A press too short for a word asks nothing.
    void endPushToTalk(std::optional<std::chrono::duration<double>> held = {});
    /// The key was down for less than a hold: silences the voice, or asks whether to cancel the question under way.
    void tapTalkKey();
    void discardPushToTalk();
    /// The first tap asks, a second one within a moment cancels.
    void handleProcessingCancelTap();
    void cancelInFlightPushToTalkTurn();
    /// For Escape: drops the hold, else the turn, else ends the talk.
    void hardCancelTalk();
    void clearCancelConfirmation();

    /// Whether a click began what is being recorded, and not the key. It goes on until the next click sends it, and is
    /// dropped as soon as the user no longer sees it. Whatever ends a recording asks this.
    bool isRecordedByClick() const { return m_clickedIn && talkSends(); }
    /// Drops what a click has begun. False while the talk key is held.
    bool freeMicrophone();

    /// For a click on the talk button: it records as if the key was held, and the next one sends. With the realtime
    /// model it begins and ends the conversation. Acts on the event loop's next turn.
    Q_INVOKABLE void toggleListening();
    Q_INVOKABLE void toggleHudTalkMic();
    void startListening();
    void stopListening(Minimize minimize);
    /// Ends the talk if the user's final words are a sleep phrase, and says whether they were.
    bool sleepIfAsked(const QString &text);
    /// Closes a talk that began in the HUD, once it has nothing left to do.
    void finishEphemeralHudTalkSessionIfNeeded();
    /// `Hud` becomes `HudFinishing`.
    void endHudInput();
    /// An answer has been said, and the island shows no more than that, or none will come: closes it soon, unless it is
    /// in use.
    void closeIslandAfterAnswer(Clock::Duration timeToRead = std::chrono::seconds(5));

    /// What a session says of itself, in the status line: a state for as long as it listens or works, else news.
    void showSessionLine(const QString &line);
    /// For a spoken question, until its session has more to say.
    void showWork(const QString &line);
    /// A session has changed its state.
    void settleSessionLine();

    /// `status`, but listening only while somebody is really heard.
    AgentStatus islandActivityStatus() const;
    bool talkShowsStop() const;
    /// A click on the talk button sends what is being recorded.
    bool talkSends() const;
    bool voiceInputActive() const;
    /// The user speaks to the local or the rivudero session.
    bool isRecordingHeldTalk() const;
    bool isPushToTalkTurnInFlight() const;
    bool isVoiceSessionLive() const;
    /// Whether the next question need not wait.
    bool isTurnOver() const { return phase() == Phase::Rest && !m_isReadingQuestion; }
    /// Ends once the user is no longer recorded, as the microphone would hear the reply.
    QCoro::Task<> untilUserIsQuiet(std::stop_token stop);
    bool talkTurnBusy() const;
    /// Nothing is being announced, and no realtime talk is on.
    bool isFreeToAnnounce() const;

    /// For a typed or remote turn. While somebody speaks, that goes on being shown.
    void showTurnStatus(AgentStatus status);
    /// For when the talk has nothing more to do: what a typed or remote turn does, if one runs.
    AgentStatus restingStatus() const;
    /// A celebration ends by itself, and before that only by force.
    void setAvatarAnim(const QString &name, Force force = Force::No);
    /// Once nothing else is being said, unless the user wants silence.
    void announceIfAllowed(const QString &text);
    void speakAnnouncement(const QString &text);
    /// Adds nothing to the chat, which has the reply already.
    void speakShownReply(const QString &spoken);
    /// Ends whatever is being said. The island stays for as long as it takes to read the rest of an answer.
    void silence(Clock::Duration timeToRead = toReadTheRest);
    /// For a spoken question that was answered outside its turn: says what the chat shows already.
    void speakLateReply(const QString &spoken);
    void stopVoicePreview();
    MacActionResult configureZuveZurez(const std::optional<QString> &ttsProfile,
                                       const std::optional<QString> &ttsEndpoint,
                                       const std::optional<QString> &voiceBackend,
                                       const std::optional<QString> &animeVoiceRef);

private:
    /// How far the spoken turn is, whichever session has it.
    enum class Phase { Rest, Reviewing, Connecting, Recording, Answering };

    static constexpr std::chrono::seconds toReadTheRest{20};

    Phase phase() const;
    bool isSpeakingAnswer() const;
    bool isHoldToTalk() const;
    ActiveVoiceBackend backend() const;
    /// None for the realtime model.
    HeldTalkSession *heldTalk() const;
    void applyStartupVoicePresentation();
    void beginPushToTalkMain();
    void endRealtimeHold();
    void endTap();
    void recordUntilNextClick(TalkSurface surface);
    void dropIfUnseen();
    void armLocalPTTSession();
    void stopSessions();
    void showListening(AgentStatus status);
    void showRest();
    void commitSleepPhrase(const QString &matched, const QString &raw);
    void celebrate();

    AppState &m_app;
    std::optional<ActiveVoiceBackend> m_capturedPTTBackend; ///< of the latest press
    std::optional<TalkSurface> m_clickedIn; ///< where the latest recording began; none if the key began it
    AgentStatus m_turnStatus = AgentStatus::Idle; ///< the latest of `showTurnStatus`
    StatusHold m_sessionLine;
    StatusHold m_cancelHint;
    DelayedWork m_cancelArm; ///< waits while a cancel wants its confirmation
    DelayedWork m_realtimeStart;
    DelayedWork m_celebrateClearTask;
    DelayedWork m_islandClosing;
    std::unique_ptr<TalkTurn> m_turn;
    std::unique_ptr<TalkLevels> m_levels;
    std::unique_ptr<VoiceChoices> m_voice;
    std::unique_ptr<NextQuestion> m_next;
    bool m_isReadingQuestion = false; ///< one that has waited, for the realtime session
    StopScope m_life;
    std::unique_ptr<TalkSessions> m_sessions; ///< last, so that they end before the turn that they wait for
};
