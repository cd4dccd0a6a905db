#include "Voice/Hearing/SpeechActivityGate.h"

#include "ManualClock.h"
#include "Support.h"

using namespace std::chrono_literals;
using enum BodyActivity;

TEST(SpeechActivityGate, speaksThroughPausesAndSettlesOneHangAfterTheFirstQuiet)
{
    ManualClock clock;
    SpeechActivityGate gate(clock);
    QList<BodyActivity> changes;
    gate.onBodyActivityChange = [&](BodyActivity activity) { changes << activity; };

    gate.enterListening();
    for (const float level : {0.04f, 0.f, 0.5f, 0.f}) {
        gate.notePlaybackLevel(level);
        clock.advance(800ms);
    }
    EXPECT_EQ(gate.bodyActivity(), Speaking);
    gate.notePlaybackLevel(0);
    clock.advance(100ms);
    EXPECT_EQ(changes, (QList{Listening, Speaking, Listening}));

    gate.enterSpeaking();
    gate.notePlaybackLevel(0);
    clock.advance(800ms);
    gate.endSpeakingToward(Speaking); // starts the hang anew, toward idle
    clock.advance(899ms);
    EXPECT_EQ(gate.bodyActivity(), Speaking);
    clock.advance(1ms);
    EXPECT_EQ(gate.bodyActivity(), Idle);

    gate.enterSpeaking();
    gate.apply(SpeechGateCommand::EndSpeakingTowardIdle);
    gate.enterListening();
    clock.advance(1s);
    EXPECT_EQ(gate.bodyActivity(), Listening);
}
