#include "App/Activity/ActivityState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionFeedModel.h"
#include "Island/IslandTheme.h"

#include "BackgroundWork.h"
#include "ViewStage.h"

#include <QSignalSpy>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct SessionFeedTest : testing::Test, ViewStage
{
    SessionsState &sessions = *app.sessions();
    QQuickItem *feed = nullptr;

    AgentSession card(const QString &id, const QString &project, int minutes, const QString &source = u"claude"_s)
    {
        return {.id = id, .source = source, .cwd = platform.folders.home + u"/Projects/"_s + project, .projectName = project,
                .gitBranch = u"main"_s,
                .recentMessages = {{.isUser = true, .text = u"Why does the basket forget its items?"_s},
                                   {.text = u"The **cookie** is set for another path; I mended that."_s}},
                .lastActivity = platform.clock->now().addSecs(-60 * minutes)};
    }

    /// "s0" is the newest.
    void list(int count)
    {
        QList<AgentSession> cards;
        for (int number = 0; number < count; ++number)
            cards << card(u"s%1"_s.arg(number), u"project %1"_s.arg(number), number + 1);
        sessions.setAgentSessions(cards);
    }

    void change(int number, const std::function<void(AgentSession &)> &edit)
    {
        QList<AgentSession> cards = sessions.agentSessions();
        edit(cards[number]);
        sessions.setAgentSessions(cards);
        picture();
    }

    void showFeed(int height = 300)
    {
        show("SessionsPane { width: 442; height: " + QByteArray::number(height) + " }");
        feed = find("sessionFeed");
    }
    void awaitRest()
    {
        const auto isSettling = [](const QQuickItem *row) {
            return std::ranges::any_of(row->childItems(), [](const QQuickItem *item) { return item->objectName() == "settling"_L1 && item->property("enabled").toBool(); });
        };
        EXPECT_TRUE(waitUntil([&] { return std::ranges::none_of(feed->property("contentItem").value<QQuickItem *>()->childItems(), isSettling); }));
    }
    /// As somebody does who looks where he clicks.
    void clickAndWait(const char *name, Qt::MouseButton button = Qt::LeftButton)
    {
        awaitRest();
        click(name, button);
        picture();
    }
    void pressAndWait(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) { press(key, modifiers); picture(); }
    QString focused() const { return window.activeFocusItem()->objectName(); }

    bool isInView(const char *name) const
    {
        const QQuickItem *item = find(name);
        return item && item->isVisible() && feed->boundingRect().contains(item->mapRectToScene(item->boundingRect()));
    }

    QList<AgentSession> sampler()
    {
        QList<AgentSession> cards{
            card(u"work"_s, u"garden-planner"_s, 0), card(u"wait"_s, u"🌱 seed-list"_s, 1, u"codex"_s),
            card(u"long"_s, u"a-project-with-a-very-long-name-that-goes-on-and-on-and-on"_s, 2, u"cursor"_s),
            card(u"rtl"_s, u"מתכנן הגינה"_s, 14, u"grok"_s), card(u"saved"_s, u"invoices"_s, 3000, u"opencode"_s),
            card(u"tool"_s, u"shop"_s, 20, u"velmora"_s), card(u"orphan"_s, u"api-server"_s, 30, u"cursor-subagent"_s)};
        cards[0].status = SessionAgentStatus::Running;
        cards[0].subtitle = u"Mend the watering schedule"_s;
        cards[1].recentMessages.last() = {.text = u"Shall I delete the old list? 🗑️"_s, .pendingBlockingTool = true};
        cards[2].gitBranch = u"feature/another-very-long-name-for-a-branch"_s;
        cards[2].subtitle = u"Interrupted by user"_s;
        cards[2].recentMessages.last().text = u"Many words that <b>go</b> on. "_s.repeated(12);
        cards[3].recentMessages = {{.isUser = true, .text = u"لماذا تنسى السلة محتوياتها؟"_s}, {.text = u"תיקנתי את הנתיב של העוגייה."_s}};
        for (int number = 0; number < 6; ++number) {
            cards << card(u"sub%1"_s.arg(number), u"Explore the tests"_s, 1);
            cards.last().parentSessionId = u"work"_s;
            cards.last().status = number < 2 ? SessionAgentStatus::Running : SessionAgentStatus::Idle;
        }
        return cards;
    }
};

} // namespace

TEST_F(SessionFeedTest, aChangedCardTouchesOneRowAndKeepsItsItem)
{
    list(60);
    showFeed();
    EXPECT_FALSE(find("card:s30"));
    const QPointer item = find("card:s1");
    auto *rows = feed->property("model").value<KeyedListModel *>();
    const QSignalSpy changed(rows, &KeyedListModel::dataChanged), inserted(rows, &KeyedListModel::rowsInserted);

    change(1, [](AgentSession &session) { session.recentMessages << SessionChatMessage{.text = u"News"_s}; });
    EXPECT_EQ(changed.size(), 1);
    change(1, [this](AgentSession &session) { session.lastActivity = platform.clock->now(); });
    EXPECT_EQ(find("card:s1"), item);
    EXPECT_EQ(inserted.size(), 0);

    change(40, [this](AgentSession &session) { session.lastActivity = platform.clock->now().addSecs(1); });
    EXPECT_TRUE(isInView("card:s40"));
}

TEST_F(SessionFeedTest, aHiddenListRestsAndIsWholeInItsFirstFrame)
{
    showFeed();
    feed->setVisible(false);
    list(12);
    picture();
    EXPECT_FALSE(find("card:s0"));
    EXPECT_EQ(feed->property("filteredSessionCount").toInt(), 12);
    feed->setVisible(true);
    window.grabWindow();
    EXPECT_TRUE(isInView("card:s0") && isInView("card:s2"));

    platform.time().advance(2min);
    EXPECT_TRUE(find("card:s0")->property("card").value<SessionCard>().age == "3m"_L1);
}

TEST_F(SessionFeedTest, anOpenedIslandBeginsWithTheFirstCard)
{
    list(60);
    showFeed();
    feed->setProperty("contentY", 1500);
    picture();
    ASSERT_FALSE(isInView("card:s0"));
    app.island()->setSurface(IslandState::IslandSurface::Collapsed);
    app.island()->setSurface(IslandState::IslandSurface::Expanded);
    picture();
    EXPECT_TRUE(isInView("card:s0"));
}

TEST_F(SessionFeedTest, aNotificationLeadsToItsCard)
{
    list(60);
    showFeed();
    feed->setVisible(false);
    sessions.openAgentWaitNotification(u"s41"_s);
    picture();
    feed->setVisible(true);
    picture();
    EXPECT_TRUE(isInView("card:s41"));
    EXPECT_NEAR(centreOf("card:s41").y(), 150, 6);
}

TEST_F(SessionFeedTest, aClickOnACardThatHasJustMovedThereIsIgnored)
{
    list(3);
    showFeed(480);
    sessions.beginSessionListEditing();
    picture();
    awaitRest();
    const auto selects = [this](const char *name) {
        click(name);
        picture();
        return find(name)->property("card").value<SessionCard>().selected;
    };
    list(4);
    picture();
    EXPECT_TRUE(selects("card:s1")) << "the new one stands below";
    change(2, [this](AgentSession &session) { session.lastActivity = platform.clock->now(); });
    EXPECT_FALSE(selects("card:s0"));
    awaitRest();
    EXPECT_TRUE(selects("card:s0"));
}

TEST_F(SessionFeedTest, aClickSaysWhatCannotBeDoneOrSelects)
{
    list(4);
    showFeed(480);
    clickAndWait("card:s0");
    finishBackgroundWork(sessions);
    picture();
    EXPECT_TRUE(isInView("notice"));
    savePicture(u"feed-notice"_s);

    sessions.beginSessionListEditing();
    picture();
    EXPECT_TRUE(isInView("hideSelected"));
    EXPECT_FALSE(find("hideSelected")->isEnabled());
    clickAndWait("card:s1");
    clickAndWait("card:s2");
    clickAndWait("hideSelected");
    EXPECT_EQ(sessions.hiddenAgentSessions().size(), 2);
    clickAndWait("card:s0");
    savePicture(u"feed-editing"_s);
    clickAndWait("unhide");
    EXPECT_EQ(sessions.hiddenAgentSessions().size(), 1);
    clickAndWait("unhideAll");
    EXPECT_EQ(sessions.visibleAgentSessions().size(), 4);
}

TEST_F(SessionFeedTest, theToolbarStaysWhileTheListScrolls)
{
    list(30);
    showFeed();
    sessions.beginSessionListEditing();
    picture();
    feed->setProperty("contentY", 900);
    picture();
    EXPECT_FALSE(isInView("card:s0"));
    EXPECT_TRUE(isInView("selectAll") && isInView("hideSelected"));
    EXPECT_GE(feed->y(), centreOf("hideSelected").y()) << "no card lies beneath it";
}

TEST_F(SessionFeedTest, aCardIsExplainedBesideItAndOnlyWhereItIsCut)
{
    list(2);
    change(1, [](AgentSession &session) { session.recentMessages[1].text = u"Many words that go on. "_s.repeated(20); });
    showFeed();
    for (const bool isCut : {false, true}) {
        QTest::mouseMove(&window, centreOf(isCut ? "card:s1" : "card:s0"));
        picture();
        platform.time().advance(600ms);
        picture();
        const QQuickItem *help = find("help");
        ASSERT_EQ(help != nullptr, isCut);
        if (isCut)
            EXPECT_TRUE(help->property("text").toString().contains("Many words that go on. Many"_L1));
    }
}

TEST_F(SessionFeedTest, renamingKeepsItsKeysAndOutlivesAScan)
{
    list(3);
    showFeed();
    clickAndWait("card:s1", Qt::RightButton);
    savePicture(u"feed-menu"_s);
    clickAndWait("rename");
    ASSERT_EQ(focused(), u"renameField"_s);
    press(Qt::Key_A);
    change(1, [this](AgentSession &session) { session.lastActivity = platform.clock->now(); });
    press(Qt::Key_Space);
    press(Qt::Key_B);
    savePicture(u"feed-renaming"_s);
    pressAndWait(Qt::Key_Return);
    EXPECT_EQ(find("card:s1")->property("card").value<SessionCard>().title, u"a b"_s);

    pressAndWait(Qt::Key_Menu);
    clickAndWait("rename");
    pressAndWait(Qt::Key_Escape);
    EXPECT_FALSE(sessions.sessionRenameTargetId());
    EXPECT_EQ(focused(), u"card:s1"_s);
    finishBackgroundWork(sessions);
    EXPECT_EQ(app.activity()->activityLines().value(0).title, u"Rename session"_s) << "a key has opened the session";
}

TEST_F(SessionFeedTest, theKeysReachEveryRowInOrder)
{
    list(12);
    showFeed();
    for (int number = 0; number < 12; ++number) {
        pressAndWait(number % 2 ? Qt::Key_Down : Qt::Key_Tab);
        ASSERT_EQ(focused(), u"card:s%1"_s.arg(number));
        EXPECT_TRUE(isInView(qPrintable(focused())));
    }
    pressAndWait(Qt::Key_Down);
    pressAndWait(Qt::Key_Down);
    EXPECT_EQ(focused(), u"loadMore"_s);
    for (int number = 11; number >= 0; --number) {
        pressAndWait(number % 2 ? Qt::Key_Up : Qt::Key_Backtab);
        ASSERT_EQ(focused(), u"card:s%1"_s.arg(number));
    }
}

TEST_F(SessionFeedTest, anUnfoldedStackGetsTheKeysAndStaysSoWhenItReturns)
{
    sessions.setAgentSessions(sampler());
    showFeed(700);
    while (focused() != "card:work"_L1) // comes after the session that waits for the user
        pressAndWait(Qt::Key_Tab);
    pressAndWait(Qt::Key_Tab);
    pressAndWait(Qt::Key_Space);
    EXPECT_EQ(focused(), u"card:sub0"_s);
    list(0);
    picture();
    sessions.setAgentSessions(sampler());
    picture();
    clickAndWait("fold:work");
    EXPECT_TRUE(isInView("chip:work"));
}

TEST_F(SessionFeedTest, everyKindOfRowIsDrawnInEveryThemeAndSize)
{
    showFeed(900);
    savePicture(u"feed-empty"_s);
    sessions.setAgentSessions(sampler());
    sessions.setLiveSessionIDs({u"work"_s, u"wait"_s, u"long"_s, u"rtl"_s, u"tool"_s});
    sessions.setPrimarySessionIDs({u"work"_s, u"wait"_s, u"long"_s});
    sessions.setAgentWaitFocusSessionId(u"wait"_s);
    for (const auto &[theme, name] : {std::pair(IslandTheme::Charcoal, "charcoal"_L1), std::pair(IslandTheme::MacGlass, "glass"_L1)}) {
        app.presentation()->setIslandTheme(theme);
        for (const int percent : {130, 85, 100}) {
            app.presentation()->setUiTextScale(percent / 100.0);
            savePicture(u"feed-%1-%2"_s.arg(name).arg(percent));
            EXPECT_TRUE(isInView("card:rtl"));
        }
    }
    clickAndWait("workspace");
    EXPECT_TRUE(find("card:tool"));
    clickAndWait("chip:orphan:api-server");
    sessions.setSessionGroupingMode(u"status"_s);
    savePicture(u"feed-unfolded"_s);
}
