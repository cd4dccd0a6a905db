#include "Voice/Brains/ChatCompletionsClient.h"

#include "Voice/Brains/BrainService.h"
#include "Voice/Credentials/APIKeyStore.h"

#include "Voice/Brains/TestBrains.h"

using namespace ChatCompletionsClient;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static QByteArray delta(const QByteArray &members)
{
    return R"(data: {"choices":[{"delta":{)" + members + "}}]}\n\n";
}

/// Pieces that cut through words, characters and line ends.
static TestAnswer inSmallPieces(const QByteArray &body)
{
    TestAnswer answer;
    for (qsizetype at = 0; at < body.size(); at += 7)
        answer.pieces << body.mid(at, 7);
    return answer;
}

struct ChatCompletionsClientTest : TestBrains
{
    QStringList pieces;
    const TestAnswer hello{.pieces = {delta(R"("content":"Hello")"), "data: [DONE]\n\n"}};

    ChatCompletionsClientTest()
    {
        signInToChatGPT();
        EXPECT_TRUE(BrainService::of(LLMProvider::Claude).saveKey(u"sk-ant-0123456789"_s));
    }

    Request question()
    {
        pieces.clear();
        return {.messages = {{.text = u"Hi"_s}},
                .onDelta = [this](const QString &piece) { pieces << piece; }};
    }

    ChatResult ask() { return wait(chatBody(question())); }

    /// Lets every wait between two attempts pass at once.
    ChatResult askPatiently()
    {
        QTimer hurry;
        hurry.callOnTimeout([this] { platform.time().advance(1s); });
        hurry.start(1);
        return ask();
    }

    QByteArray sentAfterToolRound()
    {
        Request request = question();
        using enum BrainMessage::Role;
        request.messages = {{System, u"Be brief."_s},
                            {.text = u"Beds?"_s, .images = {{"image/png", "cGljdHVyZQ=="}}},
                            {.role = Assistant, .calls = {{u"a"_s, u"bed"_s, uR"({"n":1})"_s, {{u"n"_s, 1}}}, {u"b"_s, u"bed"_s, u"{}"_s}}},
                            {.role = Tool, .text = u"dry"_s, .callID = u"a"_s},
                            {.role = Tool, .text = u"wet"_s, .callID = u"b"_s}};
        request.tools = Json::parse(R"([{"type":"function","function":{"name":"bed","description":"Looks.",
            "parameters":{"type":"object"}}}])").toArray();
        EXPECT_TRUE(wait(chatBody(request)));
        return server->requests().last().body;
    }
};

TEST_F(ChatCompletionsClientTest, aModelThatWasOnlyGuessedMakesWayForOneOfTheServer)
{
    using namespace BrillhavenSettings;
    serve(LLMProvider::OpenAI, {{"404 Not Found"}, {.pieces = {R"({"data":[{"id":"gemma-of-ann"}]})"}}, hello});
    hudUsesSharedBrain.set(false);
    hudLlmProvider.set(LLMProvider::Local);
    hudLlmModel.set(u"qwen3:32b"_s); // as a former version set it by itself
    Request request = question();
    request.brain = Brain::forHud();
    const ChatResult answer = wait(chatBody(request));
    ASSERT_TRUE(answer) << paths().join(' ').toStdString();
    EXPECT_EQ(answer->content, u"Hello"_s);
    EXPECT_EQ(Brain::forHud().model, u"gemma-of-ann"_s);
}

TEST_F(ChatCompletionsClientTest, streamsTheTextOfEveryProvider)
{
    const struct { LLMProvider provider; const char *stream; QString text; } cases[] = {
        {LLMProvider::Local, "chat-completions-text", u"Plant garlic| in October,| zwei Finger tief."_s},
        {LLMProvider::OpenAI, "responses-text", u"Water the seedlings| every second day,| morgens."_s},
        {LLMProvider::Claude, "anthropic-text", u"Sow the beans| in mid-May — |für den Südbalkon etwas früher. 🌱"_s},
    };
    for (const auto &[provider, name, text] : cases) {
        serve(provider, {inSmallPieces(stream(name))});
        Request request = question();
        request.onFirstDelta = [this] { pieces << u"first"_s; };
        const auto whole = wait(chatBody(request));
        ASSERT_TRUE(whole) << whole.error().sentence.toStdString();
        EXPECT_EQ(pieces.join(u'|'), u"first|"_s + text);
        EXPECT_EQ(whole->content, QString(text).remove(u'|'));
    }
}

TEST_F(ChatCompletionsClientTest, putsToolCallsTogether)
{
    const QString two = uR"(call_madeup_a read_bed {"bed":"north"}; call_madeup_b weather {"days":3}; )"_s;
    const struct { LLMProvider provider; QByteArray stream; QString calls; } cases[] = {
        {LLMProvider::Local, stream("chat-completions-tools"), two},
        {LLMProvider::OpenAI, stream("responses-tools"), two},
        {LLMProvider::Claude, stream("anthropic-tools"),
         uR"(toolu_madeup_a read_bed {"bed":"north","depth_cm":30}; toolu_madeup_b read_bed {"bed":"süd"}; toolu_madeup_c list_tools {}; )"_s},
        {LLMProvider::Local, // without an index
         delta(R"("tool_calls":[{"id":"a","function":{"name":"x","arguments":"{\"n\""}}])")
             + delta(R"("tool_calls":[{"function":{"arguments":":1}"}}])")
             + delta(R"("tool_calls":[{"id":"b","function":{"name":"y","arguments":{"n":2}}}])") + "data: [DONE]",
         uR"(a x {"n":1}; b y {"n":2}; )"_s},
        {LLMProvider::Local, // all with the same number
         delta(R"("tool_calls":[{"index":0,"id":"a","function":{"name":"x","arguments":"{}"}}])")
             + delta(R"("tool_calls":[{"index":0,"function":{"name":"y","arguments":"{\"n\":2}"}}])") + "data: [DONE]",
         uR"(a x {}; y {"n":2}; )"_s},
    };
    for (const auto &[provider, body, expected] : cases) {
        serve(provider, {inSmallPieces(body)});
        const auto response = ask();
        ASSERT_TRUE(response) << response.error().sentence.toStdString();
        QString calls;
        for (const ToolCall &call : response->toolCalls)
            calls += u"%1 %2 %3; "_s.arg(call.id, call.name, QString::fromUtf8(Json::text(call.arguments)));
        static const Expression ownID(u"call_[0-9a-f]{32} ");
        calls.remove(ownID);
        EXPECT_EQ(calls, expected);
    }
}

TEST_F(ChatCompletionsClientTest, speaksAnthropicsMessages)
{
    serve(LLMProvider::Claude, {{.pieces = {stream("anthropic-text")}}});
    EXPECT_EQ(sentAfterToolRound(), Json::text(Json::parse(R"({"model":"claude-sonnet-5","max_tokens":8900,"stream":true,
        "system":[{"type":"text","text":"Be brief.","cache_control":{"type":"ephemeral"}}], "tools":[{"name":"bed","description":"Looks.","input_schema":{"type":"object"}}],
        "messages":[{"role":"user","content":[
                {"type":"image","source":{"type":"base64","media_type":"image/png","data":"cGljdHVyZQ=="}}, {"type":"text","text":"Beds?"}]},
            {"role":"assistant","content":[{"type":"tool_use","id":"a","name":"bed","input":{"n":1}},
                                           {"type":"tool_use","id":"b","name":"bed","input":{}}]},
            {"role":"user","content":[{"type":"tool_result","tool_use_id":"a","content":"dry"},
                                      {"type":"tool_result","tool_use_id":"b","content":"wet","cache_control":{"type":"ephemeral"}}]}]})")));
    EXPECT_EQ(paths(), QByteArrayList{"/anthropic/messages"});
    EXPECT_EQ(server->requests()[0].headers["x-api-key"], "sk-ant-0123456789");
}

TEST_F(ChatCompletionsClientTest, speaksTheSubscriptionsResponses)
{
    serve(LLMProvider::OpenAI, {{.pieces = {stream("responses-text")}}});
    EXPECT_EQ(sentAfterToolRound(), Json::text(Json::parse(R"({"model":"gpt-5.6-sol","store":false,"stream":true,
        "instructions":"Be brief.", "include":["reasoning.encrypted_content"],
        "tools":[{"type":"function","name":"bed","description":"Looks.","parameters":{"type":"object"},"strict":false}],
        "reasoning":{"effort":"low"},
        "input":[{"type":"message","role":"user","content":[
                {"type":"input_text","text":"Beds?"}, {"type":"input_image","image_url":"data:image/png;base64,cGljdHVyZQ=="}]},
            {"type":"function_call","call_id":"a","name":"bed","arguments":"{\"n\":1}"},
            {"type":"function_call","call_id":"b","name":"bed","arguments":"{}"},
            {"type":"function_call_output","call_id":"a","output":"dry"},
            {"type":"function_call_output","call_id":"b","output":"wet"}]})")));
    EXPECT_EQ(paths(), QByteArrayList{"/codex/responses"});
    EXPECT_EQ(server->requests()[0].headers["chatgpt-account-id"], "account-1");
}

TEST_F(ChatCompletionsClientTest, speaksChatCompletions)
{
    serve(LLMProvider::Local, {hello});
    EXPECT_EQ(Json::text(Json::parse(sentAfterToolRound())["messages"_L1]), Json::text(Json::parse(R"([
        {"role":"system","content":"Be brief."},
        {"role":"user","content":[{"type":"text","text":"Beds?"}, {"type":"image_url","image_url":{"url":"data:image/png;base64,cGljdHVyZQ=="}}]},
        {"role":"assistant","content":null,"tool_calls":[
            {"id":"a","type":"function","function":{"name":"bed","arguments":"{\"n\":1}"}},
            {"id":"b","type":"function","function":{"name":"bed","arguments":"{}"}}]},
        {"role":"tool","tool_call_id":"a","content":"dry"}, {"role":"tool","tool_call_id":"b","content":"wet"}])")));
}

TEST_F(ChatCompletionsClientTest, keepsThoughtsOutOfTheReply)
{
    const struct { QStringView streamed, shown, content; } cases[] = {
        {u"<think>Hm.</think>\n\nNoon.", u"Noon.", u"Noon."},
        {u"<THINK>Hm.</Think>\n\nNoon.", u"Noon.", u"Noon."},
        {u"◁think▷Hm.◁/think▷Noon.", u"Noon.", u"Noon."},
        {u" \n[THINK]a</b>[/THINK]Noon.", u"Noon.", u"Noon."},
        {u"<|channel|>analysis<|message|>Hm.<|end|><|start|>assistant<|channel|>final<|message|>Noon.", u"Noon.", u"Noon."},
        {u"Hm, noon?\n</think>\n\nNoon.", u"Hm, noon?\n|Noon.", u"Noon."}, // before the first such reply, nobody can know
        {u"Hm, noon?\n</think>\n\nNoon.", u"Noon.", u"Noon."},
        {u"Plain at last.", u"Plain at last.", u"Plain at last."},
        {u"It ends with `</think>`.", u"It ends with `</think>`.", u"It ends with `</think>`."},
        {u"Noon.<|im_end|>", u"Noon.<|im_end|>", u"Noon."},
        {u"<think>never closed", u"never closed", u"never closed"},
        {u"<b>", u"<b>", u"<b>"},
    };
    QList<TestAnswer> answers;
    for (const auto &row : cases) {
        TestAnswer &answer = answers.emplace_back();
        for (const QChar c : row.streamed)
            answer.pieces << delta(R"("content":)" + Json::text(QJsonArray{QString(c)}).mid(1).chopped(1));
        answer.pieces << "data: [DONE]\n\n";
    }
    serve(LLMProvider::Local, answers);
    for (const auto &[streamed, shown, content] : cases) {
        Request request = question();
        request.onRestart = [this] { pieces << u"|"_s; };
        const auto response = wait(chatBody(request));
        ASSERT_TRUE(response) << response.error().sentence.toStdString();
        EXPECT_EQ(pieces.join(QString()), shown);
        EXPECT_EQ(response->content, content);
    }
}

TEST_F(ChatCompletionsClientTest, saysWhatMetTheLimit)
{
    const QByteArray length = R"(data: {"choices":[{"delta":{},"finish_reason":"length"}]})" "\n\n";
    const QByteArray incomplete =
        R"(data: {"type":"response.incomplete","response":{"incomplete_details":{"reason":"max_output_tokens"}}})" "\n\n";
    const QByteArray maxTokens = R"(data: {"type":"message_delta","delta":{"stop_reason":"max_tokens"}})"
                                 "\n\n" R"(data: {"type":"message_stop"})" "\n\n";
    const struct { LLMProvider provider; QByteArray text, end; } cases[] = {
        {LLMProvider::Local, delta(R"("content":"Once")"), length},
        {LLMProvider::OpenAI, R"(data: {"type":"response.output_text.delta","delta":"Once"})" "\n\n", incomplete},
        {LLMProvider::Claude, R"(data: {"type":"content_block_delta","delta":{"type":"text_delta","text":"Once"}})" "\n\n", maxTokens},
    };
    for (const auto &[provider, text, end] : cases) {
        serve(provider, {{.pieces = {text + end}}, {.pieces = {end}}});
        const auto begun = ask();
        ASSERT_TRUE(begun) << begun.error().sentence.toStdString();
        EXPECT_TRUE(begun->isCutOff);
        EXPECT_EQ(ask().error().kind, ClientError::OutOfRoom);
    }
}

TEST_F(ChatCompletionsClientTest, asksOnceMoreWithoutWhatTheModelDoesNotTake)
{
    const auto refusal = [](const char *status, const QByteArray &message) {
        return TestAnswer{status, {}, {R"({"error":{"message":")" + message + R"("}})"}};
    };
    serve(LLMProvider::Local, {refusal("400 No", "registry.ollama.ai/library/gemma3:27b does not support tools"),
                               refusal("400 No", "image input is not supported - hint: you may need to provide the mmproj"), hello});
    sentAfterToolRound();
    EXPECT_EQ(server->requests().size(), 3);
    const QByteArray sent = sentAfterToolRound(); // now it is known
    EXPECT_EQ(server->requests().size(), 4);
    EXPECT_FALSE(sent.contains(R"("tools")") || sent.contains("image_url"));
    EXPECT_TRUE(sent.contains("You have no tools") && sent.contains("which you can't see"));

    Request request = question();
    request.messages = {{.text = u"What is this?"_s, .images = {{"image/png", "cGljdHVyZQ=="}}}};
    EXPECT_TRUE(wait(chatBody(request))->isBlind);
    request.messages << BrainMessage{.text = u"Never mind. Two plus two?"_s};
    EXPECT_FALSE(wait(chatBody(request))->isBlind) << "The user would be told so under every later answer";
}

TEST_F(ChatCompletionsClientTest, learnsFromARefusalHowTheServiceWantsToBeAsked)
{
    const struct { QByteArray refusal, wanted, unwanted; } cases[] = {
        {"Invalid max_tokens value, the valid range of max_tokens is [1, 8192]", R"("max_tokens":8192)", "8900"},
        {"max_tokens: 8900 > 4096, which is the maximum for claude-3-haiku-20240307", R"("max_tokens":4096)", "8900"},
        {"Unsupported parameter: 'max_tokens'. Use 'max_completion_tokens' instead.", R"("max_completion_tokens":8900)", R"("max_tokens")"},
        {"invalid temperature: only 1 is allowed for this model", "8900", "temperature"},
        {"Your organization must be verified to stream this model.", R"("stream":false)", R"("stream":true)"},
        {"Conversation roles must alternate user/assistant/user/assistant/...", R"({"text":"Be brief.\n\nBeds?")", R"("role":"system")"},
    };
    for (const auto &[refusal, wanted, unwanted] : cases) {
        serve(LLMProvider::Local, {{"400 No", {}, {R"({"error":{"message":")" + refusal + R"("}})"}}, hello});
        sentAfterToolRound();
        EXPECT_EQ(server->requests().size(), 2) << refusal.data();
        const QByteArray sent = sentAfterToolRound(); // now it is known
        EXPECT_EQ(server->requests().size(), 3) << refusal.data();
        EXPECT_TRUE(sent.contains(wanted) && !sent.contains(unwanted)) << sent.data();
    }
}

TEST_F(ChatCompletionsClientTest, fitsTheWindowThatTheServerTells)
{
    const QByteArray overflow = R"({"error":{"code":400,"type":"exceed_context_size_error","n_prompt_tokens":9000,"n_ctx":4096,"message":"too long"}})";
    const struct { QMap<QByteArray, QByteArray> facts; QList<TestAnswer> answers; } cases[] = {
        {{{"/props", R"({"default_generation_settings":{"n_ctx":4096}})"}}, {hello}},
        {{{"/api/ps", R"({"models":[]})"}, {"/api/show", R"({"capabilities":["completion"]})"}}, {hello}},
        {{{"/api/v0/models", R"({"data":[{"id":"m3","type":"llm","max_context_length":32768,"loaded_context_length":4096}]})"}}, {hello}},
        {{}, {{"400 Long", {}, {overflow}}, hello}},
    };
    int number = 0;
    for (const auto &[facts, answers] : cases) {
        serve(LLMProvider::Local, answers);
        server->facts = facts;
        Request request = question();
        request.modelOverride = u"m%1"_s.arg(++number);
        request.messages = {{BrainMessage::Role::System, u"Be brief."_s}};
        for (int turn = 0; turn < 40; ++turn)
            request.messages << BrainMessage{.text = u"%1 "_s.arg(turn) + u"words "_s.repeated(100)};
        ASSERT_TRUE(wait(chatBody(request)));
        const QJsonValue sent = Json::parse(server->requests().last().body);
        const QJsonArray messages = sent["messages"_L1].toArray();
        EXPECT_TRUE(messages.last()["content"_L1].toString().startsWith("39 "_L1));
        EXPECT_LT(server->requests().last().body.size() / 4 + sent["max_tokens"_L1].toInt(), 4200) << number;
        EXPECT_GT(messages.size(), 4) << number;

        const QList<BrainMessage> asked = std::exchange(
            request.messages, {{BrainMessage::Role::System, u"Be brief."_s},
                               {.text = u"words "_s.repeated(10'000) + u"What is wrong?"_s},
                               {BrainMessage::Role::Assistant, u"It has no end."_s},
                               {.text = u"Where does it begin?"_s}});
        ASSERT_TRUE(wait(chatBody(request)));
        const QByteArray followUp = server->requests().last().body;
        EXPECT_TRUE(followUp.contains("What is wrong?") && followUp.contains("It has no end.")) << number;
        request.messages = asked;

        request.messages.last().text = u"words "_s.repeated(10'000);
        request.messages.first().text = u"rules "_s.repeated(10'000);
        EXPECT_EQ(wait(chatBody(request)).error().kind, ClientError::TooLong);
    }
}

TEST_F(ChatCompletionsClientTest, sendsEachProviderItsOwnKeyAndLimits)
{
    EXPECT_TRUE(APIKeyStore::saveAPIKey(u"sk-platform"_s));
    write(".grok/auth.json", R"({"https://auth.x.ai::1": {"key": "grok-1"}})");
    const struct { LLMProvider provider; QString model; QByteArray path, authorization; bool isReasoning; } cases[] = {
        {LLMProvider::OpenAI, u"gpt-4o"_s, "/openai", "Bearer sk-platform", false},
        {LLMProvider::OpenAI, u"o4-mini"_s, "/openai", "Bearer sk-platform", true},
        {LLMProvider::Grok, u"grok-4"_s, "/xai", "Bearer grok-1", false},
        {LLMProvider::Nim, u"meta/x"_s, "/nim/v1", "Bearer nvapi-1", false},
        {LLMProvider::Local, u"gpt-5-copy"_s, "/local", "", false},
    };
    for (const auto &[provider, model, path, authorization, isReasoning] : cases) {
        serve(provider, {hello});
        BrillhavenSettings::llmNimAPIKey.set(u"nvapi-1"_s); // belongs to this server's address
        Request request = question();
        request.modelOverride = model;
        ASSERT_TRUE(wait(chatBody(request)));
        const TestRequest sent = server->requests().first();
        const QJsonObject body = Json::parse(sent.body).toObject();
        EXPECT_EQ(sent.path, path + "/chat/completions");
        EXPECT_EQ(sent.headers["authorization"], authorization);
        EXPECT_EQ(body["model"_L1].toString(), model);
        EXPECT_EQ(body[isReasoning ? "max_completion_tokens"_L1 : "max_tokens"_L1].toInt(), 8900);
        EXPECT_EQ(body.contains("temperature"_L1), !isReasoning);
    }
}

TEST_F(ChatCompletionsClientTest, takesARefusalAndAnAnswerThatIsNoStreamAsText)
{
    serve(LLMProvider::Local, {{.pieces = {delta(R"("refusal":"I can't.")"), "data: [DONE]\n\n"}},
                               {.headers = "Content-Type: application/json\r\n",
                                .pieces = {R"({"choices":[{"message":{"content":"At once"}}]})"}},
                               {.pieces = {delta(R"("content":[{"type":"thinking","thinking":[{"text":"Hm"}]},{"type":"text","text":"In parts"}])"),
                                           "data: [DONE]\n\n"}}});
    EXPECT_EQ(ask()->content, u"I can't."_s);
    EXPECT_EQ(ask()->content, u"At once"_s);
    EXPECT_EQ(pieces, QStringList{u"At once"_s});
    EXPECT_EQ(ask()->content, u"In parts"_s);
}

TEST_F(ChatCompletionsClientTest, losesNothingOfALongReplyAmongCommentsAndUsage)
{
    const QByteArray noise = ": keep-alive\n\n" R"(data: {"choices":[],"usage":{"total_tokens":3}})" "\n\n";
    const QByteArray body = QByteArray(noise + delta(R"("content":"ü")")).repeated(2000) + "data: [DONE]\n\n";
    // The connection is gone long before the last piece has been handed out.
    serve(LLMProvider::Local, {{.pieces = {body}, .end = TestAnswer::Broken}});
    const auto response = ask();
    ASSERT_TRUE(response) << response.error().sentence.toStdString();
    EXPECT_EQ(response->content, QString(2000, u'ü'));
}

TEST_F(ChatCompletionsClientTest, saysWhatWentWrongAndAsksAgainOnlyWhereThatHelps)
{
    using enum LLMProvider;
    const QByteArray begun = delta(R"("content":"Hel")");
    const QString declined = u"The brain declined to answer."_s;
    const struct { LLMProvider provider; TestAnswer answer; QString sentence; int requests; } cases[] = {
        {Local, {"429 Slow", "Retry-After: Mon, 05 Jan 2026 09:10:00 GMT\r\n"}, u"HTTP 429 (try again in 10 minutes)"_s, 1},
        {OpenAI, {"429 Slow", {}, {R"({"error":{"type":"usage_limit_reached","message":"Used up","resets_at":1767614400}})"}},
         u"HTTP 429: Used up (try again in 3 hours)"_s, 1},
        {Local, {.pieces = {stream("chat-completions-error")}}, u"The server had an error while processing your request."_s, 1},
        {OpenAI, {.pieces = {stream("responses-error")}}, u"Rate limit reached. Please try again in 4s."_s, 1},
        {Claude, {.pieces = {stream("anthropic-error")}}, u"Overloaded"_s, 1},
        {Claude, {.pieces = {R"(data: {"type":"error","error":{"type":"overloaded_error","message":"Overloaded"}})"}}, u"Overloaded"_s, 5},
        {Claude, {"401 No", {}, {R"({"error":{"message":"invalid sk-ant-0123456789"}})"}}, u"HTTP 401: invalid ••••"_s, 1},
        {Local, {"500 Oops", {}, {"<html><title>Bad\n day</title><body>…"}}, u"HTTP 500: Bad day"_s, 5},
        {Local, {"500 Oops", "x-should-retry: false\r\n"}, u"HTTP 500"_s, 1},
        {Local, {"429 Slow", {}, {R"({"error":{"message":"No quota.","code":"insufficient_quota"}})"}}, u"HTTP 429: No quota."_s, 1},
        {Local, {"307 Moved", "Location: http://localhost:1/\r\n"}, u"The server sends all questions on to http://localhost:1/."_s, 1},
        {Local, {.headers = "Content-Type: text/html\r\n", .pieces = {"<title>My pages</title>"}},
         u"What answers there is no language model: “My pages”."_s, 1},
        {Local, {.pieces = {R"(data: {"object":"error","message":"No memory left","code":400})"}}, u"No memory left"_s, 1},
        {Local, {.pieces = {begun}, .end = TestAnswer::Broken}, u"The reply broke off before it was complete."_s, 1},
        {Local, {.status = "", .end = TestAnswer::Broken}, u"Network unavailable."_s, 4},
        {Local, {.pieces = {begun, R"(data: {"choi)"}}, u"The reply broke off before it was complete."_s, 1},
        {Local, {.pieces = {"data: [DONE]\n\n"}}, u"The brain sent an empty reply."_s, 2},
        {Local, {.pieces = {R"(data: {"choices":[{"delta":{},"finish_reason":"content_filter"}]})"}}, declined, 1},
        {Claude, {.pieces = {R"(data: {"type":"message_delta","delta":{"stop_reason":"refusal"}})"}}, declined, 1},
        {Local, {.pieces = {begun, R"(data: {"choices":[{"delta":{},"finish_reason":"content_filter"}]})"}},
         u"The brain declined to go on with this answer."_s, 1},
        {OpenAI, {.pieces = {R"(data: {"type":"response.incomplete","response":{"incomplete_details":{"reason":"content_filter"}}})"}}, declined, 1},
        {Grok, {}, u"No LLM auth. No Grok login — run `grok login`."_s, 0},
        {AppleFoundation, {}, u"No brain yet"_s, 0},
    };
    for (const auto &[provider, answer, sentence, requests] : cases) {
        serve(provider, {answer});
        const auto response = requests > 1 ? askPatiently() : ask();
        ASSERT_FALSE(response) << sentence.toStdString();
        EXPECT_EQ(response.error().sentence, sentence);
        EXPECT_EQ(server->requests().size(), requests) << sentence.toStdString();
    }
}

TEST_F(ChatCompletionsClientTest, waitsAsLongAsTheServerAsks)
{
    serve(LLMProvider::Local, {{"429 Slow", "Retry-After: 17\r\n"}, hello});
    const auto start = platform.clock->elapsed();
    EXPECT_TRUE(askPatiently());
    EXPECT_GE(platform.clock->elapsed() - start, 17s);
}

TEST_F(ChatCompletionsClientTest, waitsWhileAServerLoadsItsModel)
{
    const TestAnswer loading{"503 Service Unavailable", {}, {R"({"error":{"code":503,"message":"Loading model"}})"}};
    serve(LLMProvider::Local, QList<TestAnswer>(100, loading) << hello);
    EXPECT_TRUE(askPatiently());
}

TEST_F(ChatCompletionsClientTest, givesUpOnSilenceButNotOnSlowness)
{
    TestAnswer slow = inSmallPieces(hello.pieces.join());
    slow.pause = 250ms;
    serve(LLMProvider::Local, {slow, {.status = "", .end = TestAnswer::Hanging}});
    Request request = question();
    request.timeout = 2s; // less than all pieces take
    EXPECT_TRUE(wait(chatBody(request)));
    request.timeout = 20ms;
    EXPECT_EQ(wait(chatBody(request)).error().sentence, u"The request timed out."_s);
}

TEST_F(ChatCompletionsClientTest, cancellingEndsThePiecesAndClosesTheConnection)
{
    serve(LLMProvider::Local, {{.pieces = {delta(R"("content":"a")").repeated(3)}, .end = TestAnswer::Hanging}});
    std::stop_source stop;
    Request request = question();
    request.onDelta = [&](const QString &piece) {
        pieces << piece;
        stop.request_stop();
    };
    EXPECT_EQ(wait(chatBody(request, stop.get_token())).error().kind, ClientError::Cancelled);
    EXPECT_EQ(pieces.size(), 1);
    EXPECT_TRUE(waitUntil([this] { return server->connections() == 0; }));
}

TEST_F(ChatCompletionsClientTest, aFloodOfPiecesLetsOtherWorkThrough)
{
    serve(LLMProvider::Local, {{.pieces = {delta(R"("content":"a")").repeated(200) + "data: [DONE]\n\n"}}});
    int count = 0;
    int countAtOtherWork = 200;
    QObject window;
    Request request = question();
    request.onFirstDelta = [&] { QTimer::singleShot(0, &window, [&] { countAtOtherWork = count; }); };
    request.onDelta = [&count](const QString &) {
        for (const QDeadlineTimer work(100us, Qt::PreciseTimer); !work.hasExpired();) {}
        ++count;
    };
    EXPECT_EQ(wait(chatBody(request))->content.size(), 200);
    EXPECT_LT(countAtOtherWork, 60);
}

TEST_F(ChatCompletionsClientTest, refreshesAWithdrawnSignInAndAsksOnceMore)
{
    const QByteArray token = tokenExpiringIn(7200);
    serve(LLMProvider::OpenAI, {{"401 No"}, {.pieces = {R"({"access_token":")" + token + "\"}"}}, {.pieces = {stream("responses-text")}}});
    EXPECT_TRUE(ask());
    EXPECT_EQ(paths(), (QByteArrayList{"/codex/responses", "/token", "/codex/responses"}));
    EXPECT_EQ(server->requests().last().headers["authorization"], "Bearer " + token);
}

TEST_F(ChatCompletionsClientTest, fallsBackToThePlatformKeyWhileTheSubscriptionIsDown)
{
    EXPECT_TRUE(APIKeyStore::saveAPIKey(u"sk-platform"_s));
    serve(LLMProvider::OpenAI, {{"503 Down", "Retry-After: 60\r\n"}, hello});
    EXPECT_EQ(ask()->standIn, u"gpt-4o-mini"_s);
    EXPECT_EQ(paths(), (QByteArrayList{"/codex/responses", "/openai/chat/completions"}));
}

TEST_F(ChatCompletionsClientTest, aRefusedPlatformKeyIsNoFaultOfTheSignIn)
{
    EXPECT_TRUE(APIKeyStore::saveAPIKey(u"sk-platform"_s));
    serve(LLMProvider::OpenAI, {{"503 Down", "Retry-After: 60\r\n"}, {"401 No"}});
    const ClientError error = ask().error();
    EXPECT_EQ(error.status, 503);
    EXPECT_TRUE(error.sentence.endsWith("OpenAI refused your Platform key"_L1));
    EXPECT_EQ(paths().last(), "/openai/chat/completions");
    EXPECT_TRUE(wait(probe()).online);
}

TEST_F(ChatCompletionsClientTest, neverSendsClaudesSignIn)
{
    const TestVariable token("CLAUDE_CODE_OAUTH_TOKEN", "token");
    EXPECT_TRUE(BrainService::of(LLMProvider::Claude).keyFile->clear());
    serve(LLMProvider::Claude, {hello});
    EXPECT_EQ(ask().error().kind, ClientError::MissingCredentials);
    EXPECT_TRUE(paths().isEmpty());
}

TEST_F(ChatCompletionsClientTest, aTurnKeepsItsBrainToItself)
{
    serve(LLMProvider::AppleFoundation, {hello});
    Request request = question();
    request.brain = Brain::of(LLMProvider::Local);
    request.onDelta = [](const QString &) { EXPECT_EQ(config().provider, LLMProvider::Local); };
    auto turn = chatBody(request);
    EXPECT_EQ(config().provider, LLMProvider::AppleFoundation);
    EXPECT_TRUE(wait(std::move(turn)));
}

TEST_F(ChatCompletionsClientTest, describesTheBrainToTheSidecar)
{
    const auto payload = [](LLMProvider provider) {
        BrillhavenSettings::llmProvider.set(provider);
        return Json::text(wait(sidecarBrainPayload()));
    };
    EXPECT_EQ(payload(LLMProvider::OpenAI), R"({"accountId":"account-1","apiKey":")" + tokenExpiringIn(3600)
                  + R"(","baseUrl":"https://chatgpt.com/backend-api/codex","model":"gpt-5.6-sol","provider":"codex"})");
    EXPECT_EQ(payload(LLMProvider::Local), R"({"apiKey":"local","baseUrl":"http://127.0.0.1:11434/v1","model":"qwen3.5:35b","provider":"local"})");
    EXPECT_EQ(payload(LLMProvider::Claude), R"({"hostOnly":true,"model":"claude-sonnet-5","provider":"claude"})");
}
