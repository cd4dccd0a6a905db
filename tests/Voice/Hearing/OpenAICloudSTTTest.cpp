#include "Voice/Hearing/OpenAICloudSTT.h"

#include "Settings/ProviderAddresses.h"

#include "TestCredentials.h"

using namespace Qt::StringLiterals;

namespace {

struct CloudTranscription : TestCredentials
{
    Transcription transcribeWith(const TestServer &server)
    {
        write("hold.MP3", "sound");
        ProviderAddresses::current().openAI = server.url().toString() + u"v1"_s;
        return wait(OpenAICloudSTT::transcribe(inHome("hold.MP3"), {}));
    }
};

} // namespace

TEST_F(CloudTranscription, uploadsOnlyWithAKey)
{
    const TestServer server("200 OK", R"({"text":" Grüße \n"})");
    EXPECT_FALSE(transcribeWith(server));
    EXPECT_TRUE(server.requests().isEmpty());

    const TestVariable key("OPENAI_API_KEY", "sk-test");
    EXPECT_EQ(*transcribeWith(server), u"Grüße"_s);
    ASSERT_EQ(server.requests().size(), 1);
    TestRequest request = server.requests().first();
    EXPECT_EQ(request.path, "/v1/audio/transcriptions");
    EXPECT_EQ(request.headers["authorization"], "Bearer sk-test");
    EXPECT_EQ(request.body.replace(request.headers["content-type"].split('=').last(), "B"),
              "--B\r\nContent-Disposition: form-data; name=\"file\"; filename=\"hold.MP3\"\r\n"
              "Content-Type: audio/mpeg\r\n\r\nsound\r\n"
              "--B\r\nContent-Disposition: form-data; name=\"model\"\r\n\r\ngpt-4o-transcribe\r\n"
              "--B\r\nContent-Disposition: form-data; name=\"response_format\"\r\n\r\njson\r\n--B--\r\n");
}

TEST_F(CloudTranscription, triesEachModelAndLogsNeitherKeyNorWords)
{
    const TestVariable key("OPENAI_API_KEY", "sk-test");
    const TestServer server({{.status = "404 Not Found", .pieces = {"gone for sk-test"}},
                             {.status = "404 Not Found", .pieces = {"gone"}},
                             {.pieces = {"plain words\n"}}});
    testing::internal::CaptureStdout();
    const auto text = transcribeWith(server);
    const QByteArray log = QByteArray::fromStdString(testing::internal::GetCapturedStdout());
    ASSERT_TRUE(text);
    EXPECT_EQ(*text, u"plain words"_s);
    ASSERT_EQ(server.requests().size(), 3);
    EXPECT_TRUE(server.requests()[1].body.contains("\r\nwhisper-1\r\n"));
    EXPECT_TRUE(server.requests()[2].body.contains("\r\ngpt-transcribe\r\n"));
    EXPECT_TRUE(log.contains("HTTP 404: gone") && !log.contains("sk-test") && !log.contains("words")) << log.toStdString();

    const TestServer silence("200 OK", R"({"text":"  "})");
    const Transcription heard = transcribeWith(silence);
    ASSERT_FALSE(heard);
    EXPECT_EQ(heard.error().kind, SpeechError::EmptyOutput);
    EXPECT_EQ(silence.requests().size(), 2);
}

TEST_F(CloudTranscription, tellsWhatIsWrongAndNotThatAnotherModelIsMissing)
{
    const TestVariable key("OPENAI_API_KEY", "sk-test");
    const struct { QByteArray first, second, third; const char *told; } cases[] = {
        {"429 Too Many Requests", "429 Too Many Requests", "404 Not Found", "takes no more for now"},
        {"404 Not Found", "401 Unauthorized", "404 Not Found", "refused the key"},
        {"404 Not Found", "404 Not Found", "404 Not Found", "has no model"},
        // the user's words would be lost if this counted as silence
        {"500 Internal Server Error", "200 OK", "404 Not Found", "status 500"},
    };
    for (const auto &[first, second, third, told] : cases) {
        const TestServer server({{.status = first, .pieces = {"{}"}}, {.status = second, .pieces = {"{}"}}, {.status = third, .pieces = {"{}"}}});
        const Transcription heard = transcribeWith(server);
        ASSERT_FALSE(heard) << told;
        EXPECT_TRUE(heard.error().sentence.contains(QLatin1StringView(told))) << heard.error().sentence.toStdString();
    }
}
