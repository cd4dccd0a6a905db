#include "App/Chat/IslandConfirmFlow.h"

#include "Agent/Approval/ToolApprovalGate.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Island/IslandState.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Voice/Talk/VoiceThreadStore.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct ConfirmFlow : testing::Test
{
    ConfirmFlow()
    {
        QObject::connect(&flow, &IslandConfirmFlow::approved, [this] { ++approvals; });
        app.island()->open(IslandState::Opening::Click);
    }

    QString hold(const QString &tool, const QJsonObject &args = {})
    {
        flow.makeWayFor(u"open it"_s, ChatTurnOrigin::LocalTyping);
        gate.evaluate({tool, args, ChatTurnOrigin::LocalTyping});
        const QString id = gate.peekPending().value().id;
        flow.askAboutCall({.id = id, .question = gate.peekPending()->question(), .tool = tool});
        platform.time().advance(1s);
        return id;
    }
    QString say(const QString &text, ChatTurnOrigin origin = ChatTurnOrigin::LocalVoice)
    {
        const TurnAnswer answer = flow.answerSpeech(text, true, origin).value_or(TurnAnswer{u"(none)"_s});
        return (answer.spoken + u' ' + answer.display).trimmed();
    }

    TestPlatform platform;
    AppState app;
    ToolApprovalGate &gate = ToolApprovalGate::shared();
    IslandConfirmFlow flow{app, nullptr}; // not the chat's own, so that no turn resumes
    int approvals = 0;
};

} // namespace

TEST_F(ConfirmFlow, onlyAWholeYesFromThisMachineApproves)
{
    EXPECT_EQ(say(u"yes"_s), u"(none)"_s);
    hold(u"open_agent"_s);
    for (const ChatTurnOrigin origin : {ChatTurnOrigin::Remote, ChatTurnOrigin::Injected, ChatTurnOrigin::Unknown})
        EXPECT_EQ(say(u"yes"_s, origin), u"(none)"_s);
    for (const QString &text : {u"yes, but not in lantern"_s, u"OK, thanks"_s})
        EXPECT_EQ(say(text), u"(none)"_s) << "the second answers what was said since";
    EXPECT_FALSE(gate.hasOneShotApproval());
    EXPECT_NE(say(u"No!"_s), u"(none)"_s) << "a refusal counts at any time";

    hold(u"open_agent"_s);
    EXPECT_EQ(say(u" Yes, go ahead. "_s), u"Approved. • Approved, this once."_s);
    EXPECT_TRUE(gate.hasOneShotApproval());
    EXPECT_FALSE(app.chat()->islandConfirm());
    EXPECT_EQ(approvals, 1);
}

TEST_F(ConfirmFlow, aTerminalCommandNeedsATap)
{
    const QString id = hold(u"open_terminal"_s, {{u"command"_s, u"ls"_s}});
    EXPECT_TRUE(say(u"yes"_s).contains("Tap Yes on the card"_L1));
    EXPECT_TRUE(app.chat()->islandConfirm());
    EXPECT_FALSE(gate.hasOneShotApproval());

    ScreenLock::shared().setIsOn(true);
    flow.resolve(true, u"strip"_s, id);
    EXPECT_FALSE(gate.hasOneShotApproval()) << "Whoever stands before a locked screen isn't the user";
    ScreenLock::shared().setIsOn(false);
    flow.resolve(true, u"strip"_s, id);
    EXPECT_EQ(app.chat()->orchestratorChat().constLast().text, u"You said Yes: Run this command in a terminal?"_s);
    EXPECT_EQ(approvals, 1);
}

TEST_F(ConfirmFlow, aYesOnItsWayIsNoneForACardWhoseWordsChange)
{
    int answers = 0;
    const auto askFor = [&](const QString &agent) {
        flow.ask({.id = u"mail"_s, .kind = IslandConfirm::Kind::Mail, .question = "Send this e-mail to "_L1 + agent}, 180s,
                 [&](ApproveCardOutcome, const QString &) { ++answers; });
    };
    askFor(u"Claude in lantern?"_s);
    platform.time().advance(2s);
    askFor(u"Codex in harbour?"_s);
    flow.resolve(true, u"strip"_s, u"mail"_s);
    EXPECT_EQ(answers, 0);
    platform.time().advance(1s);
    flow.resolve(true, u"strip"_s, u"mail"_s);
    EXPECT_EQ(answers, 1);
}

TEST_F(ConfirmFlow, aNoAndSilenceBothDropTheCall)
{
    hold(u"open_agent"_s);
    EXPECT_TRUE(say(u"No, don’t!"_s).startsWith("Cancelled."_L1));
    EXPECT_FALSE(gate.peekPending());
    EXPECT_EQ(VoiceThreadStore::shared().currentThread().turns.constLast().text,
              u"then the chat said: You said No: Open a coding agent?"_s);

    hold(u"open_agent"_s);
    platform.time().advance(600s);
    EXPECT_FALSE(app.chat()->islandConfirm());
    EXPECT_FALSE(gate.peekPending());
}
