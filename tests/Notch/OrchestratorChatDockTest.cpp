#include "Dictation/DictationController.h"

#include "ViewStage.h"

using namespace Qt::StringLiterals;

namespace {

struct OrchestratorChatDockTest : testing::Test, ViewStage
{
    ChatState &chat = *app.chat();

    void open()
    {
        click("peepButton");
        ASSERT_TRUE(waitUntil([this] { return chat.chatComposerFieldFocused(); }));
    }

    QString fieldText() const { return find("composerField")->property("text").toString(); }
};

} // namespace

TEST_F(OrchestratorChatDockTest, sendsWhatIsTypedAndStaysWritableMeanwhile)
{
    show("OrchestratorChatDock { width: 300; height: 30 }");
    open();
    EXPECT_EQ(app.island()->islandPane(), IslandPane::Chat);
    press(Qt::Key_H);
    press(Qt::Key_I);
    press(Qt::Key_Return);
    EXPECT_EQ(chat.orchestratorChat().value(0).text, u"hi"_s);
    EXPECT_EQ(fieldText(), QString());

    ASSERT_TRUE(chat.isChatBusy());
    press(Qt::Key_O);
    press(Qt::Key_Return);
    press(Qt::Key_K);
    EXPECT_EQ(chat.chatInputDraft(), u"ok"_s);
    ASSERT_TRUE(waitUntil([this] { return !chat.isChatBusy(); }));
    press(Qt::Key_Return);
    EXPECT_EQ(chat.chatInputDraft(), QString());
    EXPECT_TRUE(chat.chatComposerFieldFocused());
}

TEST_F(OrchestratorChatDockTest, neverClaimsTheKeysWithoutAFieldOnScreen)
{
    show("OrchestratorChatDock { width: 300; height: 30 }");
    open();
    press(Qt::Key_H);
    click("hideComposer");
    EXPECT_FALSE(chat.chatComposerFieldFocused());
    EXPECT_EQ(chat.chatInputDraft(), u"h"_s) << "Hidden, not thrown away";

    open();
    DictationController::shared().setIsAwaitingApproval(true);
    EXPECT_FALSE(chat.chatComposerFieldFocused());
    EXPECT_TRUE(find("peepButton")->isVisible());
    DictationController::shared().setIsAwaitingApproval(false);

    click("hideComposer");
    click("peepButton");
    chat.closeChatComposer();
    ASSERT_TRUE(waitUntil([this] {
        const auto objects = window.contentItem()->findChildren<QObject *>();
        return std::ranges::none_of(objects, [](const QObject *each) {
            return each->inherits("QQmlTimer") && each->property("running").toBool();
        });
    })) << "it turns to its field a moment after it has opened";
    EXPECT_FALSE(chat.chatComposerFieldFocused());
}
