#include "System/LocalStackService.h"

#include "BackgroundWork.h"
#include "FakeHostLoad.h"
#include "System/TestModels.h"
#include "ViewStage.h"

using namespace Qt::StringLiterals;

TEST(LocalStackPanel, aSecondPressDuringTheScanStartsNoSecondServer)
{
    ViewStage stage;
    stage.platform.use<FakeHostLoad>(stage.platform.hostLoad).memoryUse = {qint64(16) << 30, qint64(5) << 30};
    putFile(stage.platform, "models/tiny.gguf");
    putScript(stage.platform, ".local/bin/llama-server", "echo run >> \"$0.runs\"; echo 'not a model'");
    LocalStackService::shared().ports.defaultLLMPort = TestServer("", "").server().serverPort();
    stage.show("Item { width: 420; height: 280; LocalStackPanel {} }");
    ASSERT_TRUE(waitUntil([] { return LocalStackService::shared().recommendation().has_value(); }));
    stage.picture();

    stage.click("launchLLM");
    EXPECT_FALSE(stage.find("launchLLM")->isEnabled() || stage.find("startAll")->isEnabled());
    stage.app.brain()->launchLocal(BrainState::Launch::WholeStack);
    ASSERT_TRUE(waitUntil([] { return LocalStackService::shared().lastAction().contains(u"failed"); }));
    ASSERT_TRUE(passTimeUntil(stage.platform, [&] { return stage.find("launchLLM")->isEnabled(); }));
    EXPECT_EQ(Files::read(stage.platform.folders.home + "/.local/bin/llama-server.runs"_L1), "run\n");
    EXPECT_EQ(stage.find("lastAction")->property("text").toString(), u"llama-server failed: not a model"_s);
    stage.savePicture(u"local-stack"_s);
    finishBackgroundWork(stage.app);
}
