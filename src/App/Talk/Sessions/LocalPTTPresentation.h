#pragma once

#include "App/Talk/Sessions/HeldTalkSession.h"
#include "Island/AgentStatus.h"
#include "Voice/Hearing/SpeechActivityGate.h"

/// What each state of a held talk means for the rest of the program.
namespace LocalPTTPresentation {

/// To be applied in this order.
struct Effect
{
    bool clearCancelArm = false;
    bool resetIdleWhileListening = false;
    bool clearAnswerReady = false;
    bool resetTalkChrome = false;
    std::optional<AgentStatus> status;
    QStringView expressionEvent; ///< an empty one leaves it
    bool clearLipsBeforeGate = false;
    SpeechGateCommand gate = SpeechGateCommand::None;
    bool clearLipsBecauseNotSpeaking = true;
};

constexpr Effect effect(HeldTalkSession::State state)
{
    using enum HeldTalkSession::State;
    using enum SpeechGateCommand;
    switch (state) {
    case Idle: return {.clearCancelArm = true, .resetIdleWhileListening = true};
    case Listening:
        return {.clearCancelArm = true,
                .status = AgentStatus::Idle,
                .expressionEvent = u"lifecycle:end",
                .gate = EnterIdle};
    case Recording:
        return {.clearAnswerReady = true,
                .resetTalkChrome = true,
                .status = AgentStatus::Listening,
                .expressionEvent = u"listening",
                .gate = EnterListening};
    case Processing:
        return {.clearAnswerReady = true,
                .status = AgentStatus::Thinking,
                .expressionEvent = u"thinking",
                .gate = EndSpeakingTowardIdle};
    case Speaking:
        return {.status = AgentStatus::Speaking,
                .expressionEvent = u"speaking",
                .gate = EnterSpeaking,
                .clearLipsBecauseNotSpeaking = false};
    case Error: break;
    }
    return {.status = AgentStatus::Error, .clearLipsBeforeGate = true, .gate = EnterIdle};
}

} // namespace LocalPTTPresentation
