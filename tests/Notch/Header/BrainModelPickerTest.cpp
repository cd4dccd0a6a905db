#include "Settings/BrainSettings.h"

#include "ViewStage.h"

using namespace Qt::StringLiterals;
using BrillhavenSettings::LLMProvider;

TEST(BrainModelPicker, choosesAProviderThenOneOfItsModelsByKeys)
{
    ViewStage stage;
    const TestServer server("200 OK", R"({"data": [{"id": "qwen3.5:35b"}, {"id": "tiny-a"}, {"id": "tiny-b"},
        {"id": "/home/somebody/models/a-model-with-a-very-long-name-instruct-2507-q4_k_m.gguf"}]})");
    BrillhavenSettings::llmLocalBaseURL.set(server.url().toString());
    stage.show("Item { width: 380; height: 400; Item { BrainModelPopover { visible: true } } }");
    ASSERT_TRUE(waitUntil([&] { return stage.find("pickerProvider"); }));
    EXPECT_FALSE(stage.find("pickerList")->isVisible()) << "there is no model without a brain";

    stage.click("pickerProvider");
    ASSERT_TRUE(waitUntil([&] { return stage.find("entry-local"); }));
    stage.click("entry-local");
    EXPECT_EQ(BrillhavenSettings::llmProvider(), LLMProvider::Local);
    ASSERT_TRUE(waitUntil([&] { return stage.find("model-tiny-b") && stage.app.activity()->statusMessage().startsWith(u"Local models"); }));
    ASSERT_TRUE(waitUntil([&] { return stage.isOpaque("pickerSearch"); }));
    stage.savePicture(u"model-picker"_s);

    stage.click("pickerSearch");
    for (const Qt::Key key : {Qt::Key_T, Qt::Key_I, Qt::Key_Down, Qt::Key_Down, Qt::Key_Return}) {
        stage.press(key, key == Qt::Key_T ? Qt::ShiftModifier : Qt::NoModifier);
        stage.picture();
    }
    EXPECT_EQ(BrillhavenSettings::llmLocalModel(), u"tiny-b"_s);
    EXPECT_TRUE(waitUntil([&] { return !stage.find("pickerSearch") && stage.app.brain()->llmStatusDetail().endsWith(u"tiny-b"); }));
}
