#pragma once

#include "App/Activity/ActivityState.h"
#include "App/Dictation/DictationWiring.h"
#include "App/Talk/Sessions/RivuderoSession.h"
#include "App/Talk/TalkState.h"
#include "Dictation/Talk/TalkReview.h"
#include "Settings/VoiceSettings.h"

#include "Dictation/DictationDesk.h"
#include "FakeSpeaker.h"
#include "SpeechServer.h"
#include "TurnStage.h"

/// Spoken turns, from the microphone to the speaker. The recognizer hears what the test says it does.
struct TalkStage : TurnStage
{
    FakeMicrophone &microphone = platform.use<FakeMicrophone>(platform.microphone);
    FakeSpeaker &speaker = platform.use<FakeSpeaker>(platform.speaker);
    SpeechServer speech;
    std::shared_ptr<ScriptedEngines> engines = std::make_shared<ScriptedEngines>();
    QList<Pending<bool>> closedGates;
    DictationController &dictation = DictationController::shared();
    std::optional<DictationWiring> wiring{std::in_place, *app};
    TalkState &talk = *app->talk();

    TalkStage()
    {
        QDir().mkpath(platform.folders.temporary);
        dictation.setEngines(engines);
        talk.start();
    }

    ~TalkStage()
    {
        talk.stop();
        openGate();
        dictation.shutDown();
        finishBackgroundWork(dictation);
        wiring.reset();
    }

    /// Without an OpenAI key the cloud engine falls back to the session that has the review.
    static void useRivudero(bool wanted = true)
    {
        BrillhavenSettings::liveStore().set(u"brillhaven.rivuderoEngine",
                                            wanted ? QStringLiteral("realtime_s2s") : QStringLiteral("meadow_style"));
    }

    void hold(const char *words, double seconds = 0.4)
    {
        engines->heard[TranscriptionEngine::Viridu] = QString::fromUtf8(words);
        talk.beginPushToTalk(talk.talkSurface);
        microphone.hearTone(seconds);
    }

    void say(const char *words, double seconds = 0.4)
    {
        hold(words, seconds);
        talk.endPushToTalk();
    }

    /// The recognizer's next answer waits for `openGate`.
    void closeGate()
    {
        engines->asked.clear();
        closedGates << engines->gate.emplace();
    }

    void openGate()
    {
        engines->gate.reset();
        for (const Pending<bool> &gate : std::exchange(closedGates, {}))
            gate.fulfil(true);
    }

    template<typename Condition>
    bool until(Condition condition)
    {
        return waitUntil([&] {
            platform.time().advance({});
            return condition();
        });
    }

    /// What the user does `meanwhile` is done at each look.
    void expectRest(const std::function<void()> &meanwhile = [] {})
    {
        EXPECT_TRUE(until([&] {
            meanwhile();
            return !talk.talkTurnBusy() && !talk.rivudero().isReviewing() && !chat().isChatBusy()
                && !chat().turns().isAtWork() && talk.status() == AgentStatus::Idle && !speaker.isPlaying()
                && QDir(platform.folders.temporary).entryList({QStringLiteral("*.wav")}).isEmpty();
        })) << statusLine().toStdString();
        EXPECT_FALSE(microphone.isOpen());
        EXPECT_FALSE(chat().streamingAssistantId());
        EXPECT_FALSE(dictation.talkPreviewActive());
        EXPECT_FALSE(lines().split(u'|').contains(OrchestratorChatMessage::placeholder));
        EXPECT_FALSE(talk.talkShowsStop());
    }

    QString statusLine() const { return app->activity()->statusMessage(); }

    QString lines()
    {
        QStringList texts;
        for (const OrchestratorChatMessage &line : chat().orchestratorChat())
            texts << line.answer().shown();
        return texts.join(u'|');
    }
};
