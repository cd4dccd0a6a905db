#include "Sessions/Continue/DravoKeystepClient.h"

#include "Platform/Json.h"
#include "Sessions/Continue/DravoKeystepFormat.h"
#include "Settings/IslandSettings.h"

#include "TestCards.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace TestCards;
using namespace ContinueStackPolicy;

static DravoVerdict ask(const QString &address, const QList<Candidate> &candidates, const QString &key = u" k1\n"_s)
{
    const TestPlatform platform;
    BrillhavenSettings::persist(address, BrillhavenSettings::quennetBaseURL.key);
    return wait(DravoKeystepClient::evaluate(candidates, key));
}

TEST(DravoKeystepClient, asksAndTranslatesTheAnswerBack)
{
    const TestServer server("200 OK", R"({"answers":{"stack_priority":{"score":2,"confidence":0.7},"best_session":
        {"choice":" claude_a ","confidence":"0.8","probabilities":{"claude_a":0.9,"none":0.1,"new":"x"}}}})");
    const AgentSession card{.id = u"claude:a"_s, .source = u"claude"_s, .projectName = u"api"_s,
                            .recentMessages = {{.isUser = true, .text = QString(300, u'x')}, {.text = u"done"_s}},
                            .lastActivity = now.toOffsetFromUtc(3600)};
    EXPECT_EQ(ask(server.url().toString(), {{.session = card, .isDirty = true}}),
              (DravoVerdict{u"claude:a"_s, 0.8, false, 0.7, {{u"claude:a"_s, 0.9}, {u"new"_s, 0}}}));

    ASSERT_EQ(server.requests().size(), 1);
    const TestRequest &request = server.requests().first();
    EXPECT_EQ(request.method + ' ' + request.path, "POST /v1/keystep");
    EXPECT_EQ(request.headers["authorization"], "Bearer k1");
    EXPECT_EQ(request.headers["user-agent"], "Brillhaven-DravoContinue/1");
    const QJsonValue body = Json::parse(request.body);
    EXPECT_EQ(Json::text(body["state"_L1]),
              R"({"candidates":[{"dirty":true,"id":"claude:a","snippet":")" + QByteArray(240, 'x')
                  + R"(","title":"api","tool":"Claude","updated_at":"2025-01-02T03:04:05Z"}],"user_intent":""})");
    EXPECT_EQ(body["questions"_L1]["best_session"_L1]["criteria"_L1]["claude_a"_L1].toString(),
              u"Claude api (idle, saved, dirty working tree)"_s);
}

TEST(DravoKeystepClient, turnsEveryFailureIntoACode)
{
    const TestServer server({{.status = "401 Unauthorized"}, {.status = "204 No Content"}, {.status = {}, .end = TestAnswer::Broken}});
    const QString address = server.url().toString();
    const QList<Candidate> one(1);
    EXPECT_EQ(ask(address, one, u"  "_s).error, u"no_key"_s);
    EXPECT_EQ(ask(address, {}).error, u"no_candidates"_s);
    EXPECT_EQ(ask({}, one).error, u"network"_s);
    EXPECT_TRUE(server.requests().isEmpty());
    for (const QString &code : {u"http_401"_s, u"decode"_s, u"network"_s})
        EXPECT_EQ(ask(address, one), DravoVerdict{.error = code}) << code.toStdString();
}

TEST(DravoKeystepFormat, givesTheBestFiveKeysOfTheirOwn)
{
    QList<Candidate> all;
    for (const QString &id : {u"z"_s, u"c:a"_s, u"c/a"_s, u"c a"_s, u"none"_s, u""_s})
        all << Candidate{{.id = id}};
    EXPECT_EQ(DravoKeystepFormat::prepare(all, now, home).value().criteriaKeys,
              (DravoKeystepFormat::CriteriaKeys{{u"session"_s, u""_s}, {u"c_a"_s, u"c a"_s}, {u"c_a_2"_s, u"c/a"_s},
                                                {u"c_a_3"_s, u"c:a"_s}, {u"session_none"_s, u"none"_s}}));
}

TEST(DravoKeystepFormat, readsOddAnswers)
{
    const struct { QByteArray best; DravoVerdict verdict; } cases[] = {
        {"3", {.choseNone = true}},
        {R"({"choice":"NONE","confidence":1})", {.bestConfidence = 1, .choseNone = true}},
        {R"({"choice":"c:a","confidence":" 0.8"})", {.bestSessionID = u"c:a"_s}},
        {R"({"choice":"other","confidence":"nan"})", {}},
    };
    for (const auto &[best, verdict] : cases) {
        const QByteArray answer = R"({"answers":{"best_session":)" + best + "}}";
        EXPECT_EQ(DravoKeystepFormat::parse(answer, {{u"c_a"_s, u"c:a"_s}}), verdict) << best.toStdString();
    }
}
