#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Voice/Engines/Whisper/ModelDownloadService.h"

#include "BackgroundWork.h"
#include "ViewStage.h"
#include "Voice/Engines/EngineSupport.h"

using namespace Qt::StringLiterals;

static constexpr auto card = "Item { width: 420; height: 760; TypeEngineCard {} }";

TEST(TypeEngineCard, offersTheLogAfterAFailureAndNoButtonOnceInstalled)
{
    ViewStage stage;
    const ToneModel tones(stage.platform);
    stage.show(card);
    const auto pressInstall = [&] {
        stage.click("installViridu");
        EXPECT_FALSE(stage.find("installViridu")->isEnabled());
        waitUntil([&] { return stage.find("installViridu")->isEnabled(); });
        stage.picture();
    };
    EXPECT_FALSE(stage.find("openSetupLog")->isVisible() || stage.find("downloadModel")->isVisible());
    {
        const TestVariable list("BRILLHAVEN_SPEECH_MODEL_LIST", "/no such list");
        pressInstall();
    }
    EXPECT_TRUE(stage.find("openSetupLog")->isVisible());
    stage.savePicture(u"type-engine-viridu"_s);

    pressInstall();
    EXPECT_FALSE(stage.find("openSetupLog")->isVisible() || stage.find("installViridu")->isVisible());
    finishBackgroundWork(stage.app);
}

TEST(TypeEngineCard, followsTheChosenModelAndItsDownload)
{
    ViewStage stage;
    writeFile(ModelDownloadService::modelsDirectory() + u"/ggml-base.bin"_s, QByteArray(1'000'001, 'm'));
    stage.show(card);
    stage.click("choice-whisper");
    stage.picture();
    EXPECT_FALSE(stage.find("installViridu")->isVisible());
    EXPECT_EQ(stage.find("downloadModel")->property("text"), u"Download Whisper Small ⭐ · 465 MB"_s);

    stage.click("choice-base");
    EXPECT_EQ(DictationController::shared().settings().selectedModel(), WhisperModel::Base);
    EXPECT_TRUE(waitUntil([&] { return stage.find("redownload")->isVisible(); }));

    auto &downloads = ModelDownloadService::shared();
    downloads.setState({DownloadState::Downloading, QUuid::createUuid(), WhisperModel::Base, 0.4237});
    stage.savePicture(u"type-engine-whisper"_s);
    EXPECT_FALSE(stage.find("redownload")->isVisible());
    stage.click("cancelDownload");
    EXPECT_EQ(downloads.state().kind, DownloadState::Cancelled);
    EXPECT_TRUE(stage.find("redownload")->isVisible());
    finishBackgroundWork(stage.app);
}
