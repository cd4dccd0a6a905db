#include "Dictation/PermissionDoctor.h"

#include "Dictation/Models/PermissionSnapshot.h"

#include "FakePermissions.h"
#include "Support.h"
#include "TestPlatform.h"

TEST(PermissionDoctor, aPressAsksOnlyForWhatIsNeededAndUndecided)
{
    using enum Permission;
    using PermissionDoctor::SpeechNeeded;
    const QList<Permission> all{Microphone, SpeechRecognition, Accessibility};
    const struct { QList<Permission> undecided; SpeechNeeded speech; QList<Permission> requested; } cases[] = {
        {all, SpeechNeeded::No, {Microphone}},
        {all, SpeechNeeded::Yes, {Microphone, SpeechRecognition}},
        {{}, SpeechNeeded::Yes, {}},
    };
    for (const auto &[undecided, speech, requested] : cases) {
        TestPlatform platform;
        auto &permissions = platform.use<FakePermissions>(platform.permissions);
        permissions.missing = all;
        permissions.undecided = undecided;
        const PermissionSnapshot snapshot = PermissionDoctor::ensureOnHotkeyPress(speech);
        EXPECT_EQ(permissions.requested, requested);
        EXPECT_FALSE(snapshot.microphone || snapshot.speech || snapshot.accessibility);
    }
}

TEST(PermissionDoctor, completionsNeverRunInsideTheCall)
{
    const TestPlatform platform;
    int completions = 0;
    PermissionDoctor::requestMicrophone([&] { ++completions; });
    PermissionDoctor::requestSpeech([&] { ++completions; });
    EXPECT_EQ(completions, 0);
    EXPECT_TRUE(waitUntil([&] { return completions == 2; }));
}
