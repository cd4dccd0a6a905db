#pragma once

#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QStringList>

#include <functional>

/// Shows and speaks single lines outside a talk turn.
class AnnouncementSpeaker
{
public:
    enum class State { Idle, Speaking };
    /// What the user hasn't asked for by voice, as a reminder, is only shown while another program would hear it.
    enum class AskedAloud { No, Yes };

    /// An announcement asked for while this is true is dropped.
    std::function<bool()> isBlocked;
    /// For `speakNext`: others speak.
    std::function<bool()> mustWait;
    std::function<void(State)> onStateChange;
    std::function<void(const QString &line)> onStatusMessage;
    std::function<void(const QString &display)> onAssistantTranscript;
    std::function<void(const QString &text)> onUnsaid; ///< it waited, and can now only be read
    std::function<void(float level)> onAudioLevel;

    State state() const { return m_state; }

    /// Takes the place of one that is being spoken. Nothing happens while spoken replies are off.
    void speakAnnouncement(const QString &text, AskedAloud asked = AskedAloud::No);
    /// Once nobody speaks.
    void speakNext(const QString &text);
    /// What `speakNext` was given, if it may be said by now.
    void speakWaiting();
    /// Ends the one that is being spoken; what waits comes with the next `speakWaiting`.
    void interrupt();
    /// Likewise, and what waits is no longer said, unless this one is silenced only for the user to speak.
    void cancel();

private:
    QCoro::Task<> speak(QString spoken, AskedAloud asked, std::stop_token stop);
    void finish();

    State m_state = State::Idle;
    QStringList m_next;
    StopScope m_speech;
};
