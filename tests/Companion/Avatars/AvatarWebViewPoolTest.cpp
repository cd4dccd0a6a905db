#include "Companion/Avatars/AvatarWebViewPool.h"

#include "Companion/Avatars/AvatarScripts.h"
#include "Settings/AvatarSettings.h"
#include "Settings/CompanionSettings.h"

#include "FakeAvatarPages.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum AvatarSlot;
using enum AvatarFreezeReason;

namespace {

struct AvatarPool : testing::Test
{
    TestPlatform platform;
    FakeAvatarPages pages;
    AvatarWebViewPool &pool = pages.pool;
};

} // namespace

TEST_F(AvatarPool, hasPagesOnlyForThe3DStyle)
{
    pool.prewarm();
    const QPointer<FakeAvatarPage> hud = &pages[Hud];
    pool.prewarm();
    EXPECT_EQ(hud->loads, 1);
    EXPECT_FALSE(pool.hasPage(Settings));

    BrillhavenSettings::avatarStyle.set(BrillhavenSettings::AvatarStyle::Video);
    pool.reloadForCurrentStyle();
    EXPECT_FALSE(hud);
    EXPECT_FALSE(pool.webView(Portrait));
}

TEST_F(AvatarPool, loadsNoPageAheadForAFaceThatIsSwitchedOff)
{
    BrillhavenSettings::showCompanionPortrait.set(false);
    pool.prewarm();
    pool.pinAndWakePortrait();
    EXPECT_FALSE(pool.hasPage(Hud) || pool.hasPage(Portrait));

    BrillhavenSettings::showCompanionPortrait.set(true);
    BrillhavenSettings::showFloatingVessa.set(false);
    pool.prewarm();
    EXPECT_FALSE(pool.hasPage(Hud));
    EXPECT_TRUE(pool.hasPage(Portrait));
}

TEST_F(AvatarPool, leavesAFrozenPageAloneAndTellsItOnlyOfChanges)
{
    FakeAvatarPage &hud = pages.thawed(Hud);
    pool.setFreeze(Hidden, true, Hud);
    pool.setFreeze(Hidden | ThrowSlide, true, Hud);
    pool.setFreeze(Hidden, false, Hud);
    pool.pushLipSync(1);
    pool.pushLook(0, 0);
    pool.pushSpeechVisemes(u"Hi"_s, 1);
    pool.forceSetStateJSON(u"{}"_s, Hud);
    pool.wakeVisibleSlots();
    platform.time().advance(1s);
    EXPECT_EQ(hud.heard(),
              u"window.__brillhavenSuspended = true; window.brillhavenSuspend && window.brillhavenSuspend();"_s);

    pool.clearSpeechVisemes();
    EXPECT_EQ(hud.heard(), AvatarScripts::clearVisemes());
    Q_EMIT hud.finished();
    EXPECT_EQ(hud.heard(), AvatarScripts::pendingState(u"{}"_s) + u'\n' + AvatarScripts::suspend());
}

TEST_F(AvatarPool, letsNoTextEndItsQuotesAndNoNumberLeaveItsRange)
{
    FakeAvatarPage &hud = pages.thawed(Hud);
    pool.pushSpeechVisemes(u"it\\'s\n%2"_s, 45);
    EXPECT_EQ(hud.heard(), uR"(window.brillhavenSpeakVisemes && window.brillhavenSpeakVisemes('it\\\'s %2', 30.000);)"_s);
    pool.pushLipSync(1.7F);
    EXPECT_TRUE(hud.heard().endsWith("(1.000);"_L1));
    pool.pushEmotion(u"sa'd"_s, 500, Hud);
    EXPECT_TRUE(hud.heard().endsWith("('sad', {holdMs: 500});"_L1));
}

TEST_F(AvatarPool, givesUpAtTheThirdFailureUnlessThePageHasLastedAWhile)
{
    FakeAvatarPage &hud = pages[Hud];
    Q_EMIT hud.terminated();
    Q_EMIT hud.terminated();
    Q_EMIT hud.finished();
    platform.time().advance(31s);
    for (int failure = 0; failure < 2; ++failure)
        Q_EMIT hud.failed({});
    EXPECT_EQ(hud.loads, 5);
    EXPECT_FALSE(pool.needsStill(Hud));

    Q_EMIT hud.failed({});
    EXPECT_EQ(hud.loads, 5);
    EXPECT_TRUE(pool.needsStill(Hud));
    EXPECT_FALSE(pool.needsStill(Portrait));

    pool.markStateJSON(AvatarPageState{.intern = u"rud"_s}.json(), Hud);
    EXPECT_EQ(hud.loads, 6);
    EXPECT_FALSE(pool.needsStill(Hud));
}

TEST_F(AvatarPool, blamesAnImportedModelForTheSecondFailure)
{
    const QString model = u"user-3f2b8c1e-5d4a-4b6c-9e7f-0a1b2c3d4e5f"_s;
    QStringList blamed;
    QObject::connect(&pool, &AvatarWebViewPool::unusableModel, [&blamed](const QString &id) { blamed << id; });
    pool.prewarm();
    for (const AvatarSlot slot : {Hud, Portrait})
        pool.markStateJSON(AvatarPageState{.intern = model}.json(), slot);

    Q_EMIT pages[Hud].terminated();
    EXPECT_EQ(blamed, QStringList());
    Q_EMIT pages[Hud].terminated();
    EXPECT_EQ(blamed, QStringList{model});
    EXPECT_EQ(pages[Portrait].loads, 1);
    Q_EMIT pages[Portrait].finished();
    EXPECT_TRUE(pages[Portrait].heard().contains(R"("intern":"diduri")"_L1));

    pool.markStateJSON(AvatarPageState{.intern = model}.json(), Hud);
    Q_EMIT pages[Hud].failed({});
    EXPECT_EQ(blamed, QStringList({model, model}));
}

TEST_F(AvatarPool, keepsNoPagesThatCannotDraw)
{
    Q_EMIT pages[Hud].cannotDraw();
    platform.time().advance(0ms);
    pool.prewarm();
    EXPECT_FALSE(pool.hasPage(Hud));
    EXPECT_TRUE(pool.needsStill(Portrait));
}
