#include "Agent/Replies/GroundedReplies.h"

#include "Agent/Replies/BrainFailureReplies.h"
#include "Settings/PersonaSettings.h"
#include "Voice/Brains/BrainFailurePolicy.h"

#include "Agent/Loop/ScriptedTurn.h"

using namespace Qt::StringLiterals;
using namespace RivuderoToolLoop;

using GroundedReplies = ScriptedTurn;
using BrainFailureReplies = ScriptedTurn;

TEST_F(GroundedReplies, eachKeepsItsLimitsAndAlwaysHasSomethingToSay)
{
    BrillhavenSettings::soulName.set(u"Nova"_s);
    const struct
    {
        QCoro::Task<TurnAnswer> (*reply)(QString, QString, QList<BrainMessage>, TurnScope);
        QStringView joint;
        int evidence;
        int tokens;
        QStringView offline, empty, failed;
    } cases[] = {
        {brainstormNewProject, u"Nova — a sharp", 6000, 480, u"can't brainstorm", u"Top pick",
         u"Couldn't brainstorm: HTTP 400"},
        {planFromGroundTruth, u"format:\nSPEAK: one short takeaway sentence (~≤18 words) — top next move", 22'000, 700,
         u"can't plan that", u"evidence is thin", u"Couldn't build a plan: HTTP 400"},
        {fastReply, u"of this kind.", 4000, 120, u"I need OpenAI auth", u"I'm here", u"The answer failed: HTTP 400"},
    };
    QList<BrainMessage> history;
    while (history.size() < 20)
        history << BrainMessage{.text = u"what"_s} << BrainMessage{BrainMessage::Role::Assistant, u"earlier"_s};

    for (const auto &row : cases) {
        SCOPED_TRACE(row.offline.toString().toStdString());
        const auto replyTo = [&](const TestAnswer &answer, LLMProvider provider = LLMProvider::Local) {
            serve(provider, {answer});
            return saidAndShown(wait(row.reply(u"why"_s, QString(30'000, u'§'), history, scope())));
        };
        EXPECT_EQ(replyTo(says(u" Because.\n"_s)), u"\nBecause."_s);
        const QString prompt = sentTexts(u"system").value(0);
        EXPECT_TRUE(prompt.startsWith(u"You are Nova ") && prompt.contains(row.joint));
        EXPECT_EQ((prompt + sentTexts(u"user").constLast()).count(u'§'), row.evidence);
        EXPECT_EQ(sentTexts(u"assistant").size(), 10);
        EXPECT_EQ(sent()[u"max_tokens"].toInt(), row.tokens + 8000); // for thoughts

        EXPECT_TRUE(replyTo(says(u" "_s)).contains(row.empty));
        EXPECT_TRUE(replyTo({.status = "400 Bad Request"}).contains(row.failed));
        EXPECT_TRUE(replyTo({}, LLMProvider::OpenAI).contains(row.offline));
        EXPECT_TRUE(server->requests().isEmpty());
    }
}

TEST_F(GroundedReplies, aFastReplyWhoseStreamFailsIsAskedOnceMore)
{
    serve(LLMProvider::Local, {{.status = "400 Bad Request"}, says(u" Here. "_s)});
    EXPECT_EQ(wait(fastReply(u"hi"_s, {}, {}, scope())).display, u"Here."_s);
    EXPECT_EQ(streamed, u"Here."_s);
    EXPECT_EQ(sent()[u"temperature"].toDouble(), 0.25);
}

static QString replyTo(LLMProvider provider, const HttpError &error)
{
    return ScriptedTurn::saidAndShown(brainErrorReply(BrainFailurePolicy::ofHttp(error, {}, {}).error,
                                                      {.provider = provider, .model = u"a/70B"_s}));
}

TEST_F(BrainFailureReplies, giveTheTimeThatTheServiceHasTold)
{
    const HttpError busy{HttpError::Refused, {}, {429, {{"retry-after", "90"}}, R"({"error":{"message":"rate limit"}})"}};
    for (const LLMProvider provider : {LLMProvider::OpenAI, LLMProvider::Grok, LLMProvider::Nim}) {
        const QString reply = replyTo(provider, busy);
        EXPECT_TRUE(reply.contains("Wait 90 seconds and ask again"_L1)) << reply.toStdString();
        EXPECT_FALSE(reply.contains("10s"_L1) || reply.contains("a few seconds"_L1));
    }
}

TEST_F(BrainFailureReplies, nameTheProviderAndTheCure)
{
    using enum LLMProvider;
    const struct
    {
        LLMProvider provider;
        int status;
        QByteArray body;
        QStringView said;
    } cases[] = {
        {Local, 500, R"({"error":{"message":"model requires more system memory than is available","type":"api_error"}})",
         u"The answer failed: HTTP 500: model requires more"},
        {Local, 501, R"({"error":{"code":501,"message":"This server does not support chat","type":"not_supported_error"}})",
         u"The answer failed: HTTP 501: This server"},
        {Local, 400, R"({"error":{"message":"bge-m3 does not support chat","type":"api_error"}})", u"The answer failed: HTTP 400: bge-m3"},
        {Nim, 429, R"({"detail":"Too Many Requests"})", u"NVIDIA NIM is busy"},
        {Nim, 429, {}, u"still NVIDIA NIM (`a/70B`)\n\nHTTP 429"},
        {Nim, 403, R"({"detail":"Authorization failed"})", u"**NIM auth failed**"},
        {Grok, 401, {}, u"Grok login expired"},
        {Grok, 400, R"({"error":"Item 4291 has no author"})", u"The answer failed: HTTP 400: Item 4291"},
        {Claude, 503, {}, u"Claude is busy"},
        {Claude, 400, R"({"error":{"message":"Your credit balance is too low"}})", u"Your account at Claude has used up"},
        {OpenAI, 403, R"({"error":{"message":"Country not supported"}})", u"OpenAI doesn't allow this to your account"},
        {OpenAI, 404, R"({"error":{"message":"No such model"}})", u"OpenAI doesn't know the chosen model"},
        {OpenAI, 400, R"({"detail":"The 'gpt-5.6-sol' model is not supported when using Codex with a ChatGPT account."})",
         u"OpenAI doesn't know the chosen model"},
        {OpenAI, 403, "<title>Blocked</title>", u"in place of OpenAI: a proxy, a firewall"},
        {Local, 404, "404 page not found", u"or the address is wrong. Check both"},
        {Local, 413, {}, u"fewer or smaller files"},
    };
    for (const auto &[provider, status, body, said] : cases) {
        const QString reply = replyTo(provider, {HttpError::Refused, {}, {status, {}, body}});
        EXPECT_TRUE(reply.contains(said)) << reply.toStdString();
    }
    EXPECT_TRUE(replyTo(Nim, {HttpError::TimedOut, {}, {}}).contains(u"stalling on cloud NIM\n• Cold starts"));
    EXPECT_TRUE(replyTo(Local, {HttpError::Unreachable, {}, {}}).contains(u"host.\n\nLocal LLM offline — start"));
}
