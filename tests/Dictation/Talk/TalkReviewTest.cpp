#include "Dictation/Talk/TalkReview.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/DictationSurfaces.h"
#include "Dictation/Talk/DictationLearning.h"

#include "FakeKeys.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

namespace {

constexpr KeyCode enter = 36;

struct TalkReviewTest : testing::Test
{
    auto ask(const QString &text, const std::stop_token &stop = {}) { return dictation.review().requestTalkApproval(text, stop); }

    TestPlatform platform;
    FakeKeys &keys = FakeKeys::installIn(platform);
    DictationController &dictation = DictationController::shared();
};

} // namespace

TEST_F(TalkReviewTest, returnSendsTheDraftAndEscapeDropsIt)
{
    auto sent = ask(u" um what time "_s);
    EXPECT_EQ(dictation.approvalDraft(), u"what time"_s);
    dictation.setApprovalDraft(u" "_s);
    EXPECT_TRUE(keys.tap(enter));
    EXPECT_EQ(dictation.statusText(), u"Empty — type something or esc"_s);

    dictation.setApprovalDraft(u"what day "_s);
    keys.press(Key::leftControl);
    EXPECT_FALSE(keys.tap(enter));
    keys.release(Key::leftControl);
    keys.press(Key::leftShift);
    keys.tap(enter);
    EXPECT_EQ(wait(std::move(sent)), u"what day"_s);
    EXPECT_FALSE(keys.tap(enter));

    auto dropped = ask(u"never mind"_s);
    dictation.setTalkPreview({}, DictationController::Preview::Inactive);
    EXPECT_EQ(dictation.talkPreview(), u"never mind"_s);
    keys.tap(Key::escape);
    EXPECT_EQ(wait(std::move(dropped)), std::nullopt);
    EXPECT_FALSE(dictation.isAwaitingApproval() || dictation.talkPreviewActive());
}

TEST_F(TalkReviewTest, returnIsKeptFromOtherProgramsUntilTheUserWritesThere)
{
    constexpr KeyCode letterK = 40;
    auto sent = ask(u"what time"_s);
    EXPECT_TRUE(keys.isKept(enter));
    keys.tap(letterK);
    EXPECT_FALSE(keys.isKept(enter) || keys.tap(enter));
    EXPECT_TRUE(dictation.isAwaitingApproval());
    dictation.review().cancelApproval();

    sent = ask(u"what day"_s);
    EXPECT_TRUE(keys.isKept(enter) && keys.tap(enter));
    EXPECT_FALSE(keys.isKept(enter));
}

TEST_F(TalkReviewTest, aStopEndsOnlyItsOwnReview)
{
    std::stop_source older, newer;
    auto first = ask(u"one"_s, older.get_token());
    older.request_stop();
    auto second = ask(u"two"_s, newer.get_token());
    EXPECT_EQ(wait(std::move(first)), std::nullopt);
    EXPECT_EQ(dictation.approvalDraft(), u"two"_s);

    newer.request_stop();
    EXPECT_EQ(wait(std::move(second)), std::nullopt);
    EXPECT_EQ(dictation.statusText(), u"Cancelled — hold Right Super to talk"_s);
}

TEST_F(TalkReviewTest, theCompanionComesBeforeTheSettings)
{
    struct : DictationHud
    {
        QCoro::Task<std::optional<QString>> presentTalkReview(QString text, std::stop_token) override { co_return text.toUpper(); }
    } surfaces;
    dictation.setHud(&surfaces);
    dictation.settings().setConfirmTalkBeforeSend(false);
    EXPECT_EQ(wait(ask(u"um hello"_s)), u"hello"_s);
    EXPECT_EQ(wait(ask(u"um"_s)), std::nullopt);

    dictation.hooks().shouldSkipTalkConfirm = [] { return true; };
    EXPECT_EQ(wait(ask(u"um hello"_s)), u"HELLO"_s);
}

TEST(DictationLearning, aSoftSkipLetsOnlyAFewPlainWordsPass)
{
    for (const QString &text : {u"a b c d e"_s, QString(36, u'a')})
        EXPECT_FALSE(DictationLearning::shouldConfirmTalk(text, {true, true, true}));
    for (const QString &text : {u"a b c d e f"_s, QString(37, u'a'), u"yes, do it"_s})
        EXPECT_TRUE(DictationLearning::shouldConfirmTalk(text, {true, true, true}));
    EXPECT_TRUE(DictationLearning::shouldConfirmTalk(u"yes"_s, {true, false, true}));
}
