/*
 * Speaks single lines, one at a time, and keeps further ones in a queue until nothing else is
 * being spoken. A line passes from `speakAnnouncement` to the coroutine `speak`, which goes on to
 * the queue when it has ended by itself. Each announcement has its own stop token, and a coroutine
 * whose token was stopped leaves the state alone.
 */
#include "Voice/Speaking/AnnouncementSpeaker.h"

#include "Platform/Facilities/Microphone.h"
#include "Platform/Platform.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Speaking/Lips/LiveLipSyncBridge.h"
#include "Voice/Speaking/StreamingTTS.h"
#include "Voice/SpeechSanitizer.h"

void AnnouncementSpeaker::speakAnnouncement(const QString &text, AskedAloud asked)
{
    if (!BrillhavenSettings::spokenRepliesEnabled() || (isBlocked && isBlocked()))
        return;
    const QString spoken = SpeechSanitizer::sanitizeForSpeech({{}, text});
    if (spoken.isEmpty())
        return;

    // The callbacks below may interrupt this announcement, so the token is checked again after
    // each of them.
    const std::stop_token stop = m_speech.renew();
    if (onAssistantTranscript)
        onAssistantTranscript(text);
    // An announcement that replaces another finds the state at `Speaking` already, and reports no
    // change.
    if (!stop.stop_requested() && std::exchange(m_state, State::Speaking) == State::Idle && onStateChange)
        onStateChange(State::Speaking);
    if (!stop.stop_requested())
        speak(spoken, asked, stop);
}

void AnnouncementSpeaker::speakNext(const QString &text)
{
    m_next << text;
    speakWaiting();
}

void AnnouncementSpeaker::speakWaiting()
{
    while (!m_next.isEmpty() && m_state == State::Idle && !(mustWait && mustWait()))
        speakAnnouncement(m_next.takeFirst());
}

QCoro::Task<> AnnouncementSpeaker::speak(QString spoken, AskedAloud asked, std::stop_token stop)
{
    const bool isPrivate = asked == AskedAloud::No;
    // If the microphone's use can't be told, the line is spoken.
    const bool isOverheard =
        isPrivate && (co_await Platform::current().microphone->isHeardElsewhere(stop)).value_or(false);
    if (!isOverheard && !stop.stop_requested()) {
        LiveLipSyncBridge::shared().beginSpeech(spoken);
        const StreamingTTS::Request request{.text = spoken, .onLevel = onAudioLevel, .onStatus = onStatusMessage};
        co_await StreamingTTS::speak(request, stop);
    }
    // From here on the state belongs to `interrupt` or to a newer announcement.
    if (stop.stop_requested())
        co_return;
    finish();
    speakWaiting();
}

void AnnouncementSpeaker::interrupt()
{
    m_speech.stop();
    if (m_state == State::Speaking)
        finish();
}

void AnnouncementSpeaker::cancel()
{
    // The queue is emptied before `interrupt`, whose state callback could otherwise start the next
    // text. While blocked, the queue is kept.
    const QStringList unsaid = isBlocked && isBlocked() ? QStringList() : std::exchange(m_next, {});
    interrupt();
    for (const QString &text : unsaid)
        if (onUnsaid)
            onUnsaid(text);
}

void AnnouncementSpeaker::finish()
{
    m_state = State::Idle;
    LiveLipSyncBridge::shared().clear();
    if (onAudioLevel)
        onAudioLevel(0);
    if (onStateChange)
        onStateChange(State::Idle);
}
