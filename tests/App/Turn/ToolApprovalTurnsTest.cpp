#include "App/Activity/ActivityState.h"
#include "App/Chat/IslandConfirmFlow.h"

#include "TurnStage.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct ToolApprovalTurnsTest : testing::Test, TurnStage
{
    const TestAnswer writes = Brain::calls("write_file", R"({"path":"a.txt","content":"beans"})");
    const TestAnswer asksBack = Brain::says("May I?");
    const TestAnswer isDone = Brain::says("Written.");

    /// Ends with the card for "a.txt" on screen.
    void meetCard(const QList<TestAnswer> &afterwards)
    {
        QFile::remove(workspace + "/a.txt"_L1);
        BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
        script(QList{writes, asksBack} + afterwards);
        EXPECT_EQ(ask("write a file a.txt"), u"May I?"_s);
        EXPECT_TRUE(chat().islandConfirm() && chat().chatInlinePrompt());
        EXPECT_EQ(app->activity()->statusMessage(), u"This call needs approval — Yes / No on the island"_s);
        EXPECT_FALSE(read("a.txt"));
    }

    void tap(bool yes) { chat().confirmFlow()->resolve(yes, u"strip"_s, chat().islandConfirm().value().id); }
    bool showsCard() { return chat().islandConfirm() || chat().chatInlinePrompt(); }
};

} // namespace

TEST_F(ToolApprovalTurnsTest, everyKindOfYesResumesTheRequest)
{
    const std::function<void()> yeses[] = {[this] { tap(true); }, [this] { press("Allow this call"); },
                                           [this] { send("yes"); }, [this] { send("unlock tools"); },
                                           [this] { press("Set Auto"); }};
    for (const auto &sayYes : yeses) {
        SCOPED_TRACE(&sayYes - yeses);
        chat().publishChat({});
        meetCard({writes, isDone});
        sayYes();
        EXPECT_EQ(reply(), u"Written."_s);
        EXPECT_EQ(read("a.txt"), "beans");
        EXPECT_FALSE(showsCard());
        EXPECT_EQ(std::ranges::count(chat().orchestratorChat(), "write a file a.txt"_L1, &OrchestratorChatMessage::text), 1);
    }
}

TEST_F(ToolApprovalTurnsTest, aNoOrSilenceRunsNothing)
{
    const std::function<void()> noes[] = {[this] { tap(false); }, [this] { press("Dismiss"); }, [this] { send("no"); },
                                          [this] { send("revoke tools"); }, [this] { platform.time().advance(601s); }};
    for (const auto &sayNo : noes) {
        SCOPED_TRACE(&sayNo - noes);
        meetCard({writes, isDone});
        sayNo();
        reply();
        EXPECT_FALSE(showsCard());
        EXPECT_TRUE(ask("allow tools").startsWith("Nothing is waiting"_L1));
        EXPECT_EQ(server->requests().size(), 2);
    }
}

TEST_F(ToolApprovalTurnsTest, onlyThisMachineCanSayYes)
{
    meetCard({Brain::says("Hello.")});
    for (const auto origin : {ChatTurnOrigin::Remote, ChatTurnOrigin::Unknown, ChatTurnOrigin::Injected}) {
        for (const char *yes : {"yes", "allow tools"})
            EXPECT_EQ(askFrom(origin, yes), u"Hello."_s);
    }
    EXPECT_TRUE(showsCard());
    EXPECT_FALSE(ToolApprovalGate::shared().hasOneShotApproval());

    script({writes, isDone});
    tap(true);
    reply();
    EXPECT_TRUE(brainSaw("## USER\\nwrite a file a.txt")); // not the newer, remote line
}

TEST_F(ToolApprovalTurnsTest, aYesHoldsForThatCallOnly)
{
    const TestAnswer writesOther = Brain::calls("write_file", R"({"path":"a.txt","content":"weeds"})");
    meetCard({writesOther, asksBack, writes, isDone});
    tap(true);
    reply();
    EXPECT_TRUE(brainSaw("## TOOL RESUME"));
    EXPECT_FALSE(read("a.txt"));

    tap(false);
    ask("write a file a.txt");
    EXPECT_FALSE(read("a.txt"));

    ToolApprovalGate::shared().clearPending(ToolApprovalGate::shared().peekPending().value().id);
    ToolApprovalGate::shared().grantSession(30);
    script({isDone});
    ask("tell me a joke");
    EXPECT_FALSE(brainSaw("TOOL RESUME"));
}

TEST_F(ToolApprovalTurnsTest, aYesOutlastsALongTurn)
{
    meetCard({Brain::begins({}, TestAnswer::Hanging), writes, isDone});
    send("tell me a joke");
    ASSERT_TRUE(waitUntil([this] { return server->requests().size() == 3; }));
    tap(true);
    platform.time().advance(200s);
    EXPECT_TRUE(chat().cancelQuestion());
    EXPECT_EQ(reply(), u"Written."_s);
    EXPECT_EQ(read("a.txt"), "beans");
}

TEST_F(ToolApprovalTurnsTest, asksForNothingThatAYesCouldNotRun)
{
    const std::pair<const char *, const char *> calls[] = {
        {"bash", R"({"command":"npm test"})"}, {"bash", "{}"}, {"write_file", R"({"content":"beans"})"}, {"open_path", "{}"}};
    for (const auto &[tool, arguments] : calls) {
        script({Brain::calls(tool, arguments), isDone});
        ask("write a file a.txt and open it, then run the tests");
        EXPECT_FALSE(showsCard()) << tool << arguments;
        EXPECT_TRUE(brainSaw("FAILED: ")) << tool << arguments;
    }
}

TEST_F(ToolApprovalTurnsTest, offersNoPostureThatBroughtTheCard)
{
    using enum BrillhavenSettings::ToolApprovalPosture;
    const auto offersAuto = [](BrillhavenSettings::ToolApprovalPosture posture) {
        const QList<ChatInlineAction> actions = ChatInlinePrompt::toolApproval({}, posture).actions;
        return std::ranges::count(actions, ChatInlineAction::Kind::SetToolPosture, &ChatInlineAction::kind) > 0;
    };
    EXPECT_TRUE(offersAuto(Strict));
    EXPECT_FALSE(offersAuto(Auto));
}

TEST_F(ToolApprovalTurnsTest, aYesDuringTheTurnRunsTheCallOnce)
{
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Strict);
    const TestAnswer appends = Brain::calls("write_file", R"({"path":"a.txt","content":"beans","append":true})");
    const TestAnswer looks = Brain::calls("list_dir", R"({"path":"."})");
    QObject::connect(&chat(), &ChatState::islandConfirmChanged, &chat(), [this] {
        if (chat().islandConfirm())
            tap(true);
    }, Qt::QueuedConnection);

    // The brain repeats the call by itself, or only when the request is resumed.
    for (const auto &answers : {QList{appends, looks, appends, isDone}, QList{appends, asksBack, appends, isDone}}) {
        QFile::remove(workspace + "/a.txt"_L1);
        script(answers);
        EXPECT_EQ(ask("write a file a.txt"), u"Written."_s);
        EXPECT_EQ(read("a.txt"), "beans");
        EXPECT_EQ(server->requests().size(), 4);
    }
}
