#include "App/Chat/IslandConfirmFlow.h"

#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Island/IslandState.h"
#include "App/Talk/TalkState.h"
#include "App/Talk/TalkTurn.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Voice/Talk/VoiceThreadStore.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum ApproveCardOutcome;

namespace {

struct ConfirmFlow : testing::Test
{
    ConfirmFlow() { app.island()->open(IslandState::Opening::Click); }

    QString hold(const QString &tool, const QString &args = {})
    {
        PendingInvocation call{.tool = tool, .argsJSON = args, .target = {.needsClick = tool == "open_terminal"_L1}};
        call.target.question = call.question();
        const QString id = flow.askAboutCalls(
            {call}, [this](ApproveCardOutcome outcome, const QString &) { outcomes << outcome; });
        platform.time().advance(500ms);
        return id;
    }
    auto say(const QString &text, ChatTurnOrigin origin = ChatTurnOrigin::LocalVoice)
    {
        return flow.answerInWords(text, origin);
    }

    TestPlatform platform;
    AppState app;
    IslandConfirmFlow &flow = *app.chat()->confirmFlow();
    QList<ApproveCardOutcome> outcomes;
};

} // namespace

TEST_F(ConfirmFlow, onlyAWholeYesFromThisMachineApproves)
{
    EXPECT_FALSE(say(u"yes"_s));
    hold(u"open_agent"_s);
    EXPECT_EQ(say(u" Yes, please. "_s), Granted);
    EXPECT_FALSE(app.chat()->islandConfirm());
    hold(u"open_agent"_s);
    for (const ChatTurnOrigin origin : {ChatTurnOrigin::Remote, ChatTurnOrigin::Injected, ChatTurnOrigin::Unknown})
        EXPECT_FALSE(say(u"yes"_s, origin));
    hold(u"open_agent"_s);
    EXPECT_FALSE(say(u"yes, but not in lantern"_s));
    EXPECT_FALSE(say(u"yes"_s)) << "it may be for the answer";
    EXPECT_EQ(say(u"no"_s), Cancelled);
    hold(u"open_agent"_s);
    app.talk()->turn().publishAnnouncement(u"The build is red. Shall I look?"_s);
    EXPECT_FALSE(say(u"yes"_s));
    EXPECT_EQ(outcomes, (QList{Granted, Cancelled}));

    hold(u"open_agent"_s);
    app.island()->minimizeIsland();
    EXPECT_FALSE(say(u"yes"_s)) << "the card is out of sight";
}

TEST_F(ConfirmFlow, aTerminalCommandNeedsATapOnAnUnlockedScreen)
{
    const QString id = hold(u"open_terminal"_s, uR"({"command":"ls"})"_s);
    EXPECT_EQ(say(u"yes"_s), Blocked);
    ScreenLock::shared().setIsOn(true);
    flow.resolve(true, u"strip"_s, id);
    ScreenLock::shared().setIsOn(false);
    EXPECT_TRUE(outcomes.isEmpty() && app.chat()->islandConfirm());
    platform.time().advance(500ms);
    flow.resolve(true, u"strip"_s, id);
    EXPECT_EQ(app.chat()->orchestratorChat().constLast().text, u"You said Yes: Run “ls” in a terminal?"_s);
    EXPECT_EQ(outcomes, QList{Granted});
}

TEST_F(ConfirmFlow, aFormWithACorrectedFieldIsAnotherOne)
{
    const auto field = [](const QString &args) { return PendingInvocation{.tool = u"mac_set_field"_s, .argsJSON = args}; };
    flow.askAboutCalls({field(u"Ann"_s), field(u"2 nights"_s)}, [](ApproveCardOutcome, const QString &) {});
    EXPECT_TRUE(flow.asksAlready({field(u"2 nights"_s)}));
    EXPECT_FALSE(flow.asksAlready({field(u"Ann"_s), field(u"3 nights"_s)}));
}

TEST_F(ConfirmFlow, aYesOnItsWayIsNoneForACardWhoseWordsChange)
{
    const auto askFor = [&](const QString &agent) {
        flow.ask({.id = u"mail"_s, .kind = IslandConfirm::Kind::Mail, .question = "Send this e-mail to "_L1 + agent}, 180s,
                 [this](ApproveCardOutcome outcome, const QString &) { outcomes << outcome; });
    };
    askFor(u"Claude in lantern?"_s);
    platform.time().advance(2s);
    askFor(u"Codex in harbour?"_s);
    flow.resolve(true, u"strip"_s, u"mail"_s);
    EXPECT_TRUE(outcomes.isEmpty());
    platform.time().advance(500ms);
    flow.resolve(true, u"strip"_s, u"mail"_s);
    EXPECT_EQ(outcomes, QList{Granted});
}

TEST_F(ConfirmFlow, everyCardEndsInOneOutcomeWhichTheBrainLearnsIfNothingWasDone)
{
    const struct
    {
        std::function<void(const QString &card)> end;
        ApproveCardOutcome outcome;
        QString note;
    } cases[] = {
        {[this](const QString &) { say(u"No, don’t!"_s); }, Cancelled, u"You said No: "_s},
        {[this](const QString &) { say(u"no, the other one"_s); }, Withdrawn, u"Not done: "_s},
        {[this](const QString &card) { flow.withdraw(card), flow.withdraw(card); }, Withdrawn, u"Not done: "_s},
        {[this](const QString &) { platform.time().advance(600s); }, Expired, u"No answer came, so it was not done: "_s},
    };
    for (const auto &[end, outcome, note] : cases) {
        SCOPED_TRACE(note.toStdString());
        outcomes.clear();
        end(hold(u"open_agent"_s));
        EXPECT_EQ(outcomes, QList{outcome});
        EXPECT_FALSE(app.chat()->islandConfirm());
        EXPECT_EQ(VoiceThreadStore::shared().currentThread().turns.constLast().text,
                  "then the chat said: "_L1 + note + "Open a coding agent?"_L1);
    }
}
