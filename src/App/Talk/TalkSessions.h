#pragma once

#include "App/Talk/Sessions/LocalPTTVoiceSession.h"
#include "App/Talk/Sessions/RivuderoSession.h"
#include "Island/AgentStatus.h"
#include "Voice/Hearing/SpeechActivityGate.h"
#include "Voice/Realtime/GPTRealtimeSession.h"
#include "Voice/Speaking/AnnouncementSpeaker.h"

class AppState;
class RealtimeWiring;
class TalkState;

/// The voice sessions, and what their reports mean for the state. None of them does anything until it is used.
class TalkSessions
{
public:
    using AskedAloud = AnnouncementSpeaker::AskedAloud;

    TalkSessions(AppState &app, TalkState &talk);
    ~TalkSessions();

    /// Waits until a session has said what it is saying. Says nothing if the user speaks again before that.
    void speakLateReply(const QString &spoken);
    void speakShownReply(const QString &spoken, AskedAloud asked = AskedAloud::No);

    SpeechActivityGate gate;
    AnnouncementSpeaker announcer;
    LocalPTTVoiceSession localPTT;
    RivuderoSession rivudero;
    GPTRealtimeSession realtime;
    std::unique_ptr<RealtimeWiring> realtimeWiring; ///< none before the start

private:
    void wireHeldTalk(HeldTalkSession &session, const QString &name);
    void wireAnnouncer();
    void applyHeldTalkState(const HeldTalkSession &session, HeldTalkSession::State state);
    void applyAnnouncerState(AnnouncementSpeaker::State state);
    void show(AgentStatus status, const QString &expression);

    AppState &m_app;
    TalkState &m_talk;
    QString m_lateReply;
    bool m_isShownAlready = false; ///< the text that the announcer is being given
};
