#include "Dictation/Talk/TalkTranscriber.h"

#include "Voice/Hearing/AudioCaptureService.h"

#include "Dictation/DictationDesk.h"

using namespace Qt::StringLiterals;

TEST(TalkTranscriber, aSpokenTurnTakesTheMicrophoneAndKeepsIt)
{
    DictationDesk desk;
    desk.speak();
    EXPECT_FALSE(desk.dictation.talk().startTalkCapture({}));
    EXPECT_EQ(desk.dictation.statusText(), u"Cancelled"_s);
    desk.letGo();

    desk.dictate(u"meant for the assistant"_s);
    EXPECT_EQ(desk.typed(), QString());
    EXPECT_TRUE(wait(desk.dictation.audio().stopForTalk()));
}

TEST(TalkTranscriber, neverTranslatesAndHasNoGuessesForABrain)
{
    DictationDesk desk;
    TalkTranscriber &talk = desk.dictation.talk();
    desk.settings.setMode(DictationMode::Translate);
    EXPECT_EQ(wait(talk.transcribeTalkWAV({}, {})), std::nullopt);
    EXPECT_EQ(talk.lastTalkSTTError(), u"viridu missed"_s);

    desk.settings.setTranscriptionEngine(TranscriptionEngine::OpenAI);
    EXPECT_EQ(wait(talk.transcribeTalkWAV({}, {})), std::nullopt);
    EXPECT_EQ(talk.lastTalkSTTError(), u"openai missed"_s);
    EXPECT_EQ(desk.engines->asked.last(), u"openai transcribe"_s);

    desk.engines->heard[TranscriptionEngine::OpenAI] = u" um hello\n"_s;
    EXPECT_EQ(wait(talk.transcribeTalkWAV({}, {})), u"um hello"_s);
}
