#pragma once

#include "Platform/Cases.h"
#include "Platform/DelayedWork.h"

enum class BodyActivity { Idle, Listening, Speaking };
CASES(BodyActivity, {Idle, u"idle"}, {Listening, u"listening"}, {Speaking, u"speaking"})

enum class SpeechGateCommand { None, EnterIdle, EnterListening, EnterSpeaking, EndSpeakingTowardIdle };

/// Whether the avatar's body rests, listens or speaks. It goes on speaking through the pauses between words. Main
/// thread only.
class SpeechActivityGate
{
public:
    explicit SpeechActivityGate(Clock &clock) : m_clock(clock) {}

    BodyActivity bodyActivity() const { return m_bodyActivity; }

    void enterIdle() { settle(BodyActivity::Idle); }
    void enterListening() { settle(BodyActivity::Listening); }
    void enterSpeaking();
    /// A body that speaks changes only after `hang`.
    void endSpeakingToward(BodyActivity target);
    void notePlaybackLevel(float level);
    void apply(SpeechGateCommand command);

    Clock::Duration hang{900};
    float speakThreshold = 0.04f;
    std::function<void(BodyActivity)> onBodyActivityChange;

private:
    void settle(BodyActivity target);
    void scheduleHang();
    void set(BodyActivity activity);

    Clock &m_clock;
    BodyActivity m_bodyActivity = BodyActivity::Idle;
    BodyActivity m_settleTarget = BodyActivity::Idle;
    DelayedWork m_hangTask;
};
