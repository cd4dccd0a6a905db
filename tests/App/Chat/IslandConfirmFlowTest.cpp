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
        flow.beginWords(origin);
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
    hold(u"open_url"_s);
    for (const ChatTurnOrigin origin : {ChatTurnOrigin::Remote, ChatTurnOrigin::Injected, ChatTurnOrigin::Unknown})
        EXPECT_EQ(say(u"yes"_s, origin), u"(none)"_s);
    for (const QString &text : {u"yes, but not in lantern"_s, u"yes I think so"_s, u"please"_s, u"?!"_s, u"OK, thanks"_s})
        EXPECT_EQ(say(text), u"(none)"_s);
    EXPECT_FALSE(gate.hasOneShotApproval());
    EXPECT_TRUE(app.chat()->orchestratorChat().constLast().text.startsWith("Not done yet, it waits for your Yes: "_L1));
    EXPECT_NE(say(u"No!"_s), u"(none)"_s) << "a refusal counts at any time";

    hold(u"open_url"_s);
    EXPECT_EQ(say(u"What is it for?"_s), u"(none)"_s);
    EXPECT_EQ(say(u" Yes, go ahead. "_s), u"Approved. • Approved, this once."_s);
    EXPECT_TRUE(gate.hasOneShotApproval());
    EXPECT_FALSE(app.chat()->islandConfirm());
    EXPECT_EQ(approvals, 1);
}

TEST_F(ConfirmFlow, aYesToSomethingElseIsNoneForTheCard)
{
    const struct
    {
        QStringView answer;
        bool isForCard, isForCardLater;
    } cases[] = {
        {u"Shall I proceed?", true, true},
        {u"Shall I open your page?", true, true},
        {u"It waits for your Yes. Anything else?", true, false},
        {u"It is the manual.", true, true},
        {u"It is the manual. If you want, I can print it.", true, false},
        {u"It is the manual. Let me know if I should print it.", true, false},
        {u"It is the manual. Just say so and I'll print it.", true, false},
        {u"I'll remind you at 18:00.", true, true},
        {u"It is the manual.\n\nNext step: print it.", true, false},
        {u"Das ist das Handbuch. Ich kann es auch drucken.", true, false},
        {u"Das ist das Handbuch. Sag ja, dann drucke ich es.", true, false},
        {u"Wie lang es ist, weiß ich nicht. Ich sehe nur den Namen.", true, true},
        {u"It is the manual. I can't print it. Let me know if you have any questions.", true, true},
        {u"It is the manual. I'll show it once you tap Yes.", true, true},
        {u"It is the manual. I'll wait for your Yes.", true, true},
        {u"Das ist das Handbuch. Ich warte auf dein Ja.", true, true},
        {u"It is the manual. Say yes if you want me to open it.", true, true},
        {u"Shall I print it?\n\n• 3 pages", false, false},
    };
    for (const auto &[answer, isForCard, isForCardLater] : cases) {
        SCOPED_TRACE(answer.toString().toStdString());
        for (const bool isLater : {false, true}) {
            hold(u"open_url"_s);
            if (isLater)
                say(u"What is it for?"_s);
            app.chat()->appendReply({answer.toString()}, ChatTurnOrigin::LocalVoice);
            app.chat()->appendReply({u"Timer done: 5 minutes."_s}, ChatTurnOrigin::Unknown);
            EXPECT_EQ(say(u"yes"_s) != u"(none)"_s, isLater ? isForCardLater : isForCard);
            gate.revokeSession();
        }
    }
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
    hold(u"open_url"_s);
    EXPECT_TRUE(say(u"No, don’t do it!"_s).startsWith("Cancelled."_L1));
    EXPECT_FALSE(gate.peekPending());
    EXPECT_EQ(VoiceThreadStore::shared().currentThread().turns.constLast().text,
              u"then the chat said: You said No: Open a page, file or folder?"_s);

    hold(u"open_url"_s);
    platform.time().advance(600s);
    EXPECT_FALSE(app.chat()->islandConfirm());
    EXPECT_FALSE(gate.peekPending());
}
