#include "App/Automation/AutomationServer.h"
#include "App/Island/IslandState.h"
#include "Channels/UndeliveredAnswers.h"
#include "Platform/Storage/Files.h"
#include "Settings/ChannelSettings.h"

#include "LoopbackCaller.h"
#include "TestVariable.h"
#include "TurnStage.h"

#include <future>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct AutomationChatRouteTest : testing::Test, TurnStage
{
    TestVariable token{"BRILLHAVEN_AUTOMATION_TOKEN", "sesame"};
    AutomationServer api;

    AutomationChatRouteTest()
    {
        api.start(*app, 0);
        BrillhavenSettings::telegramAllowlistRaw.set(u"42"_s);
    }

    /// The status with its phrase, a blank and the body.
    QByteArray post(const QByteArray &body, const QByteArray &request = "POST /v1/chat")
    {
        auto answer = std::async(std::launch::async, [port = *api.port(), body, request] {
            return LoopbackCaller(port)
                .send(request + " HTTP/1.1\r\nHost: 127.0.0.1:" + QByteArray::number(port)
                      + "\r\nAuthorization: Bearer sesame\r\nContent-Length: " + QByteArray::number(body.size())
                      + "\r\n\r\n" + body)
                .endSending()
                .answer();
        });
        waitUntil([&] { return answer.wait_for(0s) == std::future_status::ready; });
        const QByteArray bytes = answer.get();
        return bytes.mid(9, bytes.indexOf('\r') - 9) + ' ' + bytes.mid(bytes.indexOf("\r\n\r\n") + 4);
    }
};

} // namespace

TEST_F(AutomationChatRouteTest, refusesWithoutTouchingTheChat)
{
    const QByteArray malformed = R"(400 Bad Request {"error":"expected JSON {\"text\":\"...\"}"})";
    const std::pair<QByteArray, QByteArray> cases[] = {
        {"", malformed},
        {R"(["text"])", malformed},
        {R"({"text":7})", malformed},
        {R"({"text":" "})", malformed},
        {R"({"text":"hi"})", R"(403 Forbidden {"error":"channel-rejected","reason":"missing-channel"})"},
        {R"({"text":"hi","channel":"telegram","from":42})",
         R"(403 Forbidden {"error":"channel-rejected","reason":"telegram-unauthorized"})"},
    };
    for (const auto &[body, answer] : cases)
        EXPECT_EQ(post(body), answer);

    chat().setIsChatBusy(true);
    EXPECT_EQ(post("no JSON"), R"(409 Conflict {"error":"busy","message":"chat turn already in flight"})");
    EXPECT_TRUE(chat().orchestratorChat().isEmpty());
}

TEST_F(AutomationChatRouteTest, saysThatTheUserHasStoppedTheTurn)
{
    script({Brain::begins({u"Because"_s}, TestAnswer::Hanging)});
    QObject::connect(
        &chat(), &ChatState::isChatBusyChanged, &chat(), [this] { chat().turns().cancel(); }, Qt::QueuedConnection);
    EXPECT_EQ(post(R"({"text":"why do beans climb","channel":"telegram","from":"42"})"),
              R"(409 Conflict {"error":"stopped","message":"chat turn was stopped before it had an answer"})");
}

TEST_F(AutomationChatRouteTest, answersNobodyWhoWasTakenOffTheListMeanwhile)
{
    script({Brain::says("They follow the sun.")});
    QObject::connect(&chat(), &ChatState::isChatBusyChanged, &chat(),
                     [] { BrillhavenSettings::telegramAllowlistRaw.set(u"41"_s); });
    EXPECT_EQ(post(R"({"text":"why do beans climb","channel":"telegram","from":"42","reportsDelivery":true})"),
              R"(403 Forbidden {"error":"channel-rejected","reason":"telegram-unauthorized"})");
}

TEST_F(AutomationChatRouteTest, answersWhenTheRemoteTurnHasEnded)
{
    script({Brain::calls("list_dir", R"({"path":"."})"), Brain::says("SPEAK: None.\nCHAT:\nThe folder is empty.")});
    chat().setChatInputDraft(u"half a thought"_s);
    const QByteArray answer =
        post(R"({"text":"list the files in this folder","channel":" Telegram ","from":"42","origin":"localTyping"})");
    ASSERT_TRUE(answer.startsWith("200 OK ")) << answer.toStdString();

    const QJsonValue reply = Json::parse(answer.mid(7));
    EXPECT_EQ(reply["text"_L1].toString(), u"The folder is empty."_s);
    EXPECT_EQ(reply["spoken"_L1].toString(), u"None."_s);
    EXPECT_EQ(reply["model"_L1].toString(), BrillhavenSettings::llmLocalModel());
    EXPECT_EQ(reply["tools"_L1].toArray(), QJsonArray{u"list_dir"_s});
    EXPECT_EQ(chat().orchestratorChat().first().origin, ChatTurnOrigin::Remote);
    EXPECT_EQ(chat().chatInputDraft(), u"half a thought"_s);
    EXPECT_FALSE(app->island()->isExpanded());
    app->island()->open(IslandState::Opening::Result);
    EXPECT_TRUE(app->island()->isExpanded()) << "Only the turn kept it shut";
}

TEST_F(AutomationChatRouteTest, keepsAnAnswerUntilItIsReportedAsSent)
{
    const auto askFromAfar = [this](const QByteArray &more) {
        script({Brain::says("They follow the sun.")});
        return Json::parse(post(R"({"text":"why do beans climb","channel":"telegram","from":"42","chatId":"43")" + more + '}').mid(7));
    };
    const auto waiting = [this] { return Json::parse(post({}, "GET /v1/undelivered").mid(7))["answers"_L1].toArray(); };
    EXPECT_TRUE(askFromAfar("")["delivery"_L1].isUndefined());
    EXPECT_TRUE(waiting().isEmpty());

    const QString id = askFromAfar(R"(,"reportsDelivery":true)")["delivery"_L1].toString();
    askFromAfar(R"(,"reportsDelivery":true)");
    ASSERT_EQ(waiting().size(), 2);
    EXPECT_EQ(waiting()[0]["id"_L1], id);
    EXPECT_EQ(waiting()[0]["chatId"_L1], u"43"_s);
    EXPECT_EQ(waiting()[0]["text"_L1], u"They follow the sun."_s);
    const QString file = platform.folders.data + "/Brillhaven/undelivered-answers.json"_L1;
    ASSERT_TRUE(waitUntil([&file] { return QFile::exists(file); }));
    EXPECT_FALSE(QFile::permissions(file) & (QFile::ReadGroup | QFile::ReadOther));

    post(R"({"id":")" + id.toUtf8() + R"("})", "POST /v1/delivered");
    EXPECT_EQ(waiting().size(), 1);
    BrillhavenSettings::telegramAllowlistRaw.set(u"41"_s);
    EXPECT_TRUE(waiting().isEmpty());
    BrillhavenSettings::telegramAllowlistRaw.set(u"42"_s);
    EXPECT_TRUE(waiting().isEmpty());
}

TEST_F(AutomationChatRouteTest, whoseQuestionTheProgramsEndCutsOffIsToldSo)
{
    const QString file = platform.folders.data + "/Brillhaven/undelivered-answers.json"_L1;
    UndeliveredAnswers answers;
    const QString id = answers.expect({{"channel"_L1, u"telegram"_s}, {"from"_L1, u"42"_s}, {"chatId"_L1, u"42"_s}});
    EXPECT_TRUE(answers.waiting().isEmpty());
    ASSERT_TRUE(waitUntil([&] { return Files::read(file).value_or(QByteArray()).contains(id.toUtf8()); }));
    EXPECT_TRUE(UndeliveredAnswers().waiting()[0]["text"_L1].toString().startsWith("Brillhaven ended"_L1));
}
