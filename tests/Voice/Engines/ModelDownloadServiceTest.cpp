#include "Voice/Engines/Whisper/ModelDownloadService.h"

#include "Voice/Engines/EngineSupport.h"

#include <QCryptographicHash>
#include <QDir>

using namespace Qt::StringLiterals;

using enum WhisperModel;

namespace {

struct ModelDownloadServiceTest : testing::Test
{
    static QStringList files() { return QDir(ModelDownloadService::modelsDirectory()).entryList(QDir::Files); }
    static QString tiny() { return ModelDownloadService::modelsDirectory() + u"/ggml-tiny.bin"_s; }

    TestPlatform platform;
    const QByteArray model = QByteArray(1'200'000, 'm');
    QUrl url;
    ModelDownloadService service{[this](WhisperModel) {
        return ModelDownloadService::Source{url, model.size(),
                                            QCryptographicHash::hash(model, QCryptographicHash::Sha256).toHex()};
    }};
};

} // namespace

TEST_F(ModelDownloadServiceTest, followsTheHubToItsStoreAndFetchesOnlyOnceUnlessForced)
{
    const TestServer store("200 OK", model);
    const TestServer hub({{.status = "302 Found", .headers = "Location: " + store.url().toEncoded() + "\r\n", .pieces = {"Moved"}}});
    url = hub.url();
    writeFile(tiny(), QByteArray(1'000'000, 'x'));
    writeFile(ModelDownloadService::modelsDirectory() + u"/tarrowind-model-1.bin"_s, "left over");
    QStringList lines;
    QObject::connect(&service, &ModelDownloadService::stateChanged, [&] { lines << service.state().status(); });

    EXPECT_FALSE(wait(service.download(Tiny)));
    EXPECT_TRUE(contentOf(tiny()) == model);
    EXPECT_EQ(files(), QStringList{u"ggml-tiny.bin"_s});
    EXPECT_EQ(lines.first(), u"Downloading Whisper Tiny · 74 MB…"_s);
    EXPECT_TRUE(lines.value(1).startsWith(u"Downloading… 4"_s));
    EXPECT_EQ(lines.last(), u"Whisper Tiny ready · 74 MB"_s);

    EXPECT_FALSE(wait(service.download(Tiny)));
    EXPECT_EQ(store.requests().size(), 1);
    EXPECT_FALSE(wait(service.download(Tiny, Force::Yes)));
    EXPECT_EQ(store.requests().size(), 2);
}

TEST_F(ModelDownloadServiceTest, aBadDownloadLeavesTheOldModelAndNothingElse)
{
    const struct
    {
        TestAnswer answer;
        DownloadState::Kind state;
        QString words;
    } cases[] = {
        {{.status = "404 Not Found", .pieces = {"<html>"}}, DownloadState::Rejected, u"404"_s},
        {{.pieces = {model.sliced(1)}}, DownloadState::Rejected, u"1199999 bytes instead of 1200000"_s},
        {{.pieces = {model.sliced(1), "x"}}, DownloadState::Rejected, u"wrong checksum"_s},
        {{.pieces = {model.first(700'000)}, .end = TestAnswer::Broken}, DownloadState::Failed, u"broke off"_s},
    };
    const QByteArray old(1'000'001, 'o');
    writeFile(tiny(), old);
    for (const auto &[answer, state, words] : cases) {
        const TestServer server({answer});
        url = server.url();
        const auto failure = wait(service.download(Tiny, Force::Yes));
        ASSERT_TRUE(failure) << words.toStdString();
        EXPECT_TRUE(failure->sentence.contains(words)) << failure->sentence.toStdString();
        EXPECT_EQ(service.state().kind, state);
        EXPECT_EQ(files(), QStringList{u"ggml-tiny.bin"_s});
        EXPECT_TRUE(contentOf(tiny()) == old);
    }
}

TEST_F(ModelDownloadServiceTest, saysWhenTheFileCannotBeWritten)
{
    const TestServer server("200 OK", model);
    url = server.url();
    writeFile(ModelDownloadService::modelsDirectory(), "no folder");
    const auto failure = wait(service.download(Tiny));
    ASSERT_TRUE(failure);
    EXPECT_EQ(failure->sentence, u"The download could not be saved: Not a directory."_s);
}

TEST_F(ModelDownloadServiceTest, runsOneAtATimeAndCancelsOnlyThatOne)
{
    const TestServer server({{.pieces = {model.first(700'000)}, .end = TestAnswer::Hanging}, {.pieces = {model}}});
    url = server.url();
    writeFile(ModelDownloadService::legacyModelsDirectory() + u"/ggml-small.bin"_s, model);
    auto first = service.download(Tiny);
    ASSERT_TRUE(waitUntil([&] { return service.state().progress > 0; }));

    EXPECT_EQ(wait(service.download(Base))->sentence, u"A model download is already running."_s);
    EXPECT_FALSE(wait(service.download(Small)));
    service.cancelDownload(QUuid::createUuid());
    EXPECT_EQ(service.state().kind, DownloadState::Downloading);

    service.cancelDownload(service.state().token);
    EXPECT_EQ(service.state().status(), u"Download cancelled"_s);
    auto second = service.download(Base);
    EXPECT_EQ(wait(std::move(first)), SpeechError::cancelled());
    EXPECT_FALSE(wait(std::move(second)));
    EXPECT_EQ(files(), QStringList{u"ggml-base.bin"_s});
}
