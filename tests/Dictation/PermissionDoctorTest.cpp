#include "Dictation/PermissionDoctor.h"

#include "Dictation/Models/PermissionSnapshot.h"

#include "FakePermissions.h"
#include "Support.h"
#include "TestPlatform.h"

TEST(PermissionDoctor, aPressAsksOnlyForWhatIsNeededAndUndecided)
{
    using enum Permission;
    const QList<Permission> all{Microphone, SpeechRecognition, Accessibility};
    const struct { QList<Permission> undecided; PermissionDoctor::Needs needs; QList<Permission> requested; } cases[] = {
        {all, {}, {Microphone}},
        {all, {.accessibility = true, .speech = true}, all},
        {{}, {.speech = true}, {}},
    };
    for (const auto &[undecided, needs, requested] : cases) {
        TestPlatform platform;
        auto &permissions = platform.use<FakePermissions>(platform.permissions);
        permissions.missing = all;
        permissions.undecided = undecided;
        const PermissionSnapshot snapshot = PermissionDoctor::ensureOnHotkeyPress(needs);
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
