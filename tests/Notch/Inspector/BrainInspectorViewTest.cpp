#include "Agent/Inspector/BrainInspectorLog.h"
#include "Hands/WorldDeltaStore.h"
#include "Notch/Inspector/BrainInspectorModel.h"
#include "Settings/BrainSettings.h"
#include "Errands/Schedule/SpokenScheduleStore.h"

#include "BackgroundWork.h"
#include "ViewStage.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(BrainInspectorView, followsWhatHappensOnlyWhileSeenAndSwitchesToARecentBrain)
{
    ViewStage stage;
    const QDateTime now = stage.platform.clock->now();
    stage.app.brain()->noteBrainChoice({u"claude"_s, u"claude-opus-5"_s});
    stage.app.chat()->setLastToolsUsed({u"read_file"_s, u"grep"_s});
    for (int number = 1; number <= 6; ++number)
        WorldDeltaStore::shared().append({.skillId = u"skill"_s, .summary = u"<b>%1</b>"_s.arg(number)});
    BrainInspectorLog::shared().noteSuppressed(u"User declined write_file"_s);
    SpokenScheduleStore::shared().setItems({{.fireAt = now.addSecs(90), .label = u"tea"_s}, {.fireAt = now.addMSecs(2200)}});

    stage.show("BrainInspectorView { objectName: 'view'; width: 560; height: 400; inspector: BrainInspectorModel { isSeen: true } }");
    auto &model = *stage.find("view")->property("inspector").value<BrainInspectorModel *>();
    stage.savePicture(u"brain-inspector"_s);
    EXPECT_EQ(model.snapshot().worldDeltas.value(0), u"skill: <b>2</b>"_s);
    stage.platform.time().advance(1s);
    EXPECT_EQ(model.snapshot().schedules.value(0), u"timer · 2 seconds"_s);

    stage.click("brainChip1");
    EXPECT_EQ(llmProvider(), LLMProvider::Claude);
    EXPECT_EQ(llmClaudeModel(), u"claude-opus-5"_s);
    EXPECT_TRUE(model.activeLabel().contains("claude-opus-5"_L1));

    model.setIsSeen(false);
    stage.platform.time().advance(1s);
    EXPECT_EQ(model.snapshot().schedules.value(0), u"timer · 2 seconds"_s);
    finishBackgroundWork(stage.app);
}
