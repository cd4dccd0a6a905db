/*
 * Turns playback levels and commands into one state of the body and reports its changes. Speech
 * begins at once but ends through a delayed task, which a loud level cancels. State changes go
 * through `set`, so the callback hears of real changes only.
 */
#include "Voice/Hearing/SpeechActivityGate.h"

using namespace std::chrono_literals;

void SpeechActivityGate::enterSpeaking()
{
    m_hangTask.cancel();
    set(BodyActivity::Speaking);
}

void SpeechActivityGate::endSpeakingToward(BodyActivity target)
{
    // Speaking cannot follow its own end, so Idle takes its place.
    m_settleTarget = target == BodyActivity::Speaking ? BodyActivity::Idle : target;
    if (m_bodyActivity == BodyActivity::Speaking)
        scheduleHang();
    else
        set(m_settleTarget);
}

void SpeechActivityGate::notePlaybackLevel(float level)
{
    // Quiet levels must not restart a waiting delay, or a steady flow of them would keep the body
    // speaking.
    if (level >= speakThreshold)
        enterSpeaking();
    else if (m_bodyActivity == BodyActivity::Speaking && !m_hangTask.isWaiting())
        scheduleHang();
}

void SpeechActivityGate::apply(SpeechGateCommand command)
{
    switch (command) {
    case SpeechGateCommand::None: return;
    case SpeechGateCommand::EnterIdle: return enterIdle();
    case SpeechGateCommand::EnterListening: return enterListening();
    case SpeechGateCommand::EnterSpeaking: return enterSpeaking();
    case SpeechGateCommand::EndSpeakingTowardIdle: return endSpeakingToward(BodyActivity::Idle);
    }
}

void SpeechActivityGate::settle(BodyActivity target)
{
    m_hangTask.cancel();
    m_settleTarget = target;
    set(target);
}

void SpeechActivityGate::scheduleHang()
{
    m_hangTask.start(m_clock, std::max(hang, 50ms), [this, target = m_settleTarget] { set(target); });
}

void SpeechActivityGate::set(BodyActivity activity)
{
    if (std::exchange(m_bodyActivity, activity) != activity && onBodyActivityChange)
        onBodyActivityChange(activity);
}
