#include "App/Panel/IslandSizing.h"
#include "Dictation/DictationController.h"
#include "Island/ScreenDetector.h"

#include "ViewStage.h"

#include <QClipboard>
#include <QInputMethodEvent>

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

TEST_F(OrchestratorChatDockTest, growsWithItsLinesUpToAThirdOfTheIslandAndThenScrolls)
{
    show("OrchestratorChatDock { width: 300; height: 30 }");
    open();
    const double oneLine = IslandSizing(app).content(640).footer;
    press(Qt::Key_A);
    press(Qt::Key_Return, Qt::ShiftModifier);
    press(Qt::Key_B);
    EXPECT_EQ(chat.chatInputDraft(), u"a\nb"_s);
    EXPECT_TRUE(chat.orchestratorChat().isEmpty());
    press(Qt::Key_Return, Qt::ShiftModifier);
    picture();
    EXPECT_GT(IslandSizing(app).content(640).footer, oneLine);

    chat.setChatInputDraft(u"line\n"_s.repeated(200));
    picture();
    const Screen screen = ScreenDetector::preferredScreen(*platform.screens);
    const double whole = PanelHeightPolicy::expandedPanelHeight(IslandSizing(app).content(640), screen);
    EXPECT_LE(IslandSizing(app).content(640).footer, whole / 3 + 1);
    press(Qt::Key_Return);
    EXPECT_EQ(chat.orchestratorChat().value(0).text.count(u'\n'), 199);
    picture();
    EXPECT_EQ(IslandSizing(app).content(640).footer, oneLine);

    app.island()->chooseIslandPane(IslandPane::Chat);
    chat.setChatInputDraft(u"line\n"_s.repeated(200));
    picture();
    const QQuickItem *room = find("composerField")->parentItem()->parentItem();
    const double usual = room->height();
    app.island()->writeIslandFullHeight(true);
    picture();
    EXPECT_GT(room->height(), usual) << "a third of more";
}

TEST_F(OrchestratorChatDockTest, sendBecomesStopWhileAnAnswerIsUnderWay)
{
    show("OrchestratorChatDock { width: 300; height: 30 }");
    open();
    press(Qt::Key_H);
    click("sendButton");
    ASSERT_TRUE(chat.isChatBusy());
    press(Qt::Key_O); // begins the next message
    click("sendButton");
    EXPECT_FALSE(chat.isChatBusy());
    EXPECT_EQ(chat.chatInputDraft(), u"o"_s);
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
