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
    /// An announcement that the user hasn't asked for by voice, such as a reminder, is only shown while another program
    /// records, as in a call.
    enum class AskedAloud { No, Yes };

    /// An announcement asked for while this is true is dropped.
    std::function<bool()> isBlocked;
    /// Whether something else is being spoken, so that `speakNext` must wait.
    std::function<bool()> mustWait;
    std::function<void(State)> onStateChange;
    std::function<void(const QString &line)> onStatusMessage;
    std::function<void(const QString &display)> onAssistantTranscript;
    std::function<void(const QString &text)> onUnsaid; ///< a text that waited to be spoken, and can now only be shown
    std::function<void(float level)> onAudioLevel;

    State state() const { return m_state; }

    /// Replaces an announcement that is being spoken. Does nothing while spoken replies are off.
    void speakAnnouncement(const QString &text, AskedAloud asked = AskedAloud::No);
    /// Speaks the text once nothing else is being spoken.
    void speakNext(const QString &text);
    /// Speaks the texts that wait, if nothing else is being spoken by now.
    void speakWaiting();
    /// Silences the announcement; waiting texts come with the next `speakWaiting`.
    void interrupt();
    /// Silences the announcement. Waiting texts are only shown, unless it was silenced just for the user to speak.
    void cancel();

private:
    QCoro::Task<> speak(QString spoken, AskedAloud asked, std::stop_token stop);
    void finish();

    State m_state = State::Idle;
    QStringList m_next;
    StopScope m_speech;
};
