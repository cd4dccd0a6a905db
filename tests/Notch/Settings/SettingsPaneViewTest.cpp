#include "App/Companion/CompanionState.h"
#include "App/Island/IslandState.h"
#include "App/Island/SettingsProductSurface.h"
#include "App/Island/SettingsUIState.h"
#include "Settings/BrainSettings.h"
#include "Settings/PersonaSettings.h"
#include "Settings/ToolSettings.h"

#include "BackgroundWork.h"
#include "FakePasteboard.h"
#include "TestServer.h"
#include "ViewStage.h"

#include <QAccessible>
#include <QClipboard>

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

namespace {

struct SettingsPaneView : testing::Test
{
    TestServer server{"200 OK", R"({"data":[{"id":"z-ai/glm5"},{"id":"meta/llama-3.1-8b-instruct"}]})"};
    ViewStage stage;
    BrainState &brain = *stage.app.brain();
    const QString address = server.url().toString() + "v1"_L1;

    void SetUp() override
    {
        llmLocalBaseURL.set(address);
        llmNimBaseURL.set(address);
    }

    void TearDown() override { settle(); }

    void settle()
    {
        finishBackgroundWork(stage.app);
        EXPECT_TRUE(waitUntil([this] { return !brain.nimKey()->isBusy() && !brain.llmModelsLoading(); }));
        finishBackgroundWork(stage.app);
        stage.picture();
    }

    void open(const QString &name, int height = 460)
    {
        SettingsUIState::shared().selectTab(name);
        stage.show("SettingsPaneView { width: 600 }", {{u"height"_s, height}});
    }

    /// The window is high enough for the whole page.
    void openAdvancedBrain(LLMProvider provider)
    {
        llmProvider.set(provider);
        open(u"brain"_s, 3000);
        stage.click("foldHeader");
        settle();
    }

    void type(const char *text)
    {
        for (const char letter : std::string_view(text))
            QTest::keyClick(&stage.window, letter);
    }

    void clear(const char *field)
    {
        stage.click(field);
        stage.press(Qt::Key_A, Qt::ControlModifier);
        stage.press(Qt::Key_Backspace);
    }

    QString textOf(const char *name) const { return stage.find(name)->property("text").toString(); }
    double scrolled() const { return stage.find("settingsScroll")->property("contentY").toDouble(); }
};

QList<QQuickItem *> controlsBelow(QQuickItem &item)
{
    if (!item.isVisible() || !item.isEnabled())
        return {};
    if (item.inherits("QQuickAbstractButton") || item.inherits("QQuickTextField") || item.inherits("QQuickTextArea")
        || item.inherits("QQuickSlider"))
        return {&item};
    QList<QQuickItem *> controls;
    for (QQuickItem *child : item.childItems())
        controls << controlsBelow(*child);
    return controls;
}

} // namespace

TEST_F(SettingsPaneView, scrollsToTheSectionAskedForAndStartsEveryOtherTabAtItsTop)
{
    open(u"hearing"_s, 150);
    const auto heightInView = [this] { return stage.find("settings-talk")->mapToItem(stage.find("settingsScroll"), {}).y(); };
    EXPECT_GT(scrolled(), 0);
    EXPECT_LT(heightInView(), 20);

    SettingsUIState::shared().selectTab(u"brain"_s);
    settle();
    EXPECT_EQ(scrolled(), 0);
    EXPECT_FALSE(stage.find("settings-talk"));
    EXPECT_FALSE(stage.find("providerModelBody"));

    SettingsUIState::shared().selectTab(u"hearing"_s);
    stage.picture();
    EXPECT_LT(heightInView(), 20);
}

TEST_F(SettingsPaneView, returnsToWhereItWasLeftButOpensAtItsTop)
{
    open(u"companion"_s, 200);
    stage.find("settingsScroll")->setProperty("contentY", 150);
    stage.show("Item { width: 600; height: 200 }");
    stage.show("SettingsPaneView { width: 600; height: 200 }");
    settle();
    EXPECT_EQ(scrolled(), 150);

    stage.show("Item { width: 600; height: 200 }");
    stage.app.island()->openSettings();
    stage.show("SettingsPaneView { width: 600; height: 200 }");
    settle();
    EXPECT_EQ(scrolled(), 0);
}

TEST_F(SettingsPaneView, leavesAPressedRowInPlaceWhenABlockAppearsAboveIt)
{
    open(u"brain"_s);
    QMetaObject::invokeMethod(stage.find("foldHeader"), "clicked");
    settle();
    QQuickItem &fold = *stage.find("settings-brain");
    stage.find("settingsScroll")->setProperty("contentY", fold.y());
    const QPointF before = fold.mapToScene({});
    const QQuickItem &nimRow = *controlsBelow(fold).at(5);
    QTest::mouseClick(&stage.window, Qt::LeftButton, {}, nimRow.mapToScene({20, 20}).toPoint());
    settle();
    ASSERT_TRUE(stage.find("nimKeyField"));
    EXPECT_EQ(fold.mapToScene({}), before);
}

TEST_F(SettingsPaneView, letsTheKeysReachEveryControlWithItsNameAndInView)
{
    const auto walk = [this](const QString &where) {
        settle();
        QList<QQuickItem *> unreached = controlsBelow(*stage.window.contentItem());
        for (qsizetype presses = unreached.size() + 1; presses > 0; --presses) {
            stage.press(Qt::Key_Tab);
            QQuickItem *focused = stage.window.activeFocusItem();
            unreached.removeOne(focused);
            const QString name = QAccessible::queryAccessibleInterface(focused)->text(QAccessible::Name);
            EXPECT_NE(name, QString()) << where.toStdString() << ' ' << focused->metaObject()->className();
            const double top = focused->mapToScene({}).y();
            EXPECT_TRUE(top >= 0 && top < stage.window.height()) << name.toStdString();
        }
        EXPECT_TRUE(unreached.isEmpty()) << where.toStdString();
    };
    open(u"voice"_s);
    for (const SettingsTab &tab : SettingsProductSurface::allTabs()) {
        SettingsUIState::shared().selectTab(tab.id);
        if (tab.id == "advanced"_L1)
            EXPECT_TRUE(waitUntil([this] { return stage.find("settings-connectors") != nullptr; }));
        walk(tab.id);
    }

    SettingsUIState::shared().selectTab(u"brain"_s);
    QMetaObject::invokeMethod(stage.find("foldHeader"), "clicked");
    for (const LLMProvider provider : Cases::all<LLMProvider>()) {
        llmProvider.set(provider);
        brain.readSettings();
        walk(Cases::rawValue(provider));
        EXPECT_EQ(stage.find("modelField") != nullptr, provider != LLMProvider::AppleFoundation) << "no brain, no model";
    }
}

TEST_F(SettingsPaneView, keepsWhatIsBeingTypedAndStoresAnAddressWhenItsFieldIsLeft)
{
    openAdvancedBrain(LLMProvider::Local);
    clear("modelField");
    EXPECT_EQ(textOf("modelField"), QString());
    type("tiny ");
    EXPECT_EQ(textOf("modelField"), u"tiny "_s);
    EXPECT_EQ(llmLocalModel(), u"tiny"_s);
    EXPECT_TRUE(brain.brainRecents().isEmpty());
    stage.click("chip-qwen3:32b");
    EXPECT_EQ(textOf("modelField"), u"qwen3:32b"_s);

    clear("baseURLField");
    type("http//127");
    settle();
    EXPECT_EQ(llmLocalBaseURL(), address);
    stage.click("choice-smart");
    EXPECT_TRUE(waitUntil([this] { return !brain.llmHealthy(); }));
    EXPECT_EQ(llmLocalBaseURL(), u"http//127"_s);
    EXPECT_EQ(textOf("baseURLField"), u"http//127"_s);
}

TEST_F(SettingsPaneView, replacesAHalfTypedNimAddressWithoutStoringIt)
{
    openAdvancedBrain(LLMProvider::Nim);
    QStringList stored;
    QObject::connect(brain.nimKey(), &KeyField::isBusyChanged, &stage.window, [&] { stored << llmNimBaseURL(); });
    clear("baseURLField");
    type("h");
    EXPECT_EQ(textOf("baseURLField"), u"h"_s);
    stage.click("cloudNim"); // without a key, it sends nothing
    settle();
    EXPECT_EQ(textOf("baseURLField"), llmNimBaseURL.byDefault.toString());
    EXPECT_FALSE(stored.contains(u"h/v1"_s));
    brain.nimKey()->disconnect(&stage.window);
}

TEST_F(SettingsPaneView, masksKeysAndEmptiesTheFieldOnlyOfOneThatWasTaken)
{
    openAdvancedBrain(LLMProvider::Nim);
    for (const char *field : {"keyField", "nimKeyField"}) {
        stage.click(field);
        type("wrong");
        EXPECT_EQ(stage.find(field)->property("displayText").toString(), u"•••••"_s);
        QAccessibleInterface *heard = QAccessible::queryAccessibleInterface(stage.find(field));
        EXPECT_TRUE(heard->state().passwordEdit && heard->parent()->indexOfChild(heard) >= 0);
        EXPECT_FALSE(heard->textInterface() || heard->text(QAccessible::Value).contains(u"wrong"));
        stage.press(Qt::Key_Return);
        settle();
    }
    EXPECT_EQ(textOf("keyField"), u"wrong"_s);
    EXPECT_EQ(textOf("nimKeyField"), QString());
    EXPECT_EQ(llmNimAPIKey(), u"wrong"_s);

    stage.click("nimModelPicker");
    stage.picture();
    stage.click("entry-z-ai/glm5");
    EXPECT_EQ(llmNimModel(), u"z-ai/glm5"_s);
    EXPECT_EQ(stage.window.activeFocusItem(), stage.find("nimModelPicker")); // Tab goes on from there
}

TEST(SettingsControls, showWhatTheirOwnerHoldsAndReportARepeatedChoice)
{
    ViewStage stage;
    QQuickItem &sheet = stage.show(R"(SettingsColumn {
        id: sheet
        property string heard
        width: 440
        SettingsModeCards {
            items: [{id: "a", title: "Included", detail: "Hears and speaks on this machine. ".repeat(6), badge: "Free"},
                    {id: "b", title: "Realtime", detail: "Needs a key."}]
            selectedId: "a"
            onSelected: id => sheet.heard += id
        }
        SettingsSection {
            title: "Voice"; footer: "A footer."
            SettingsGroupedCard {
                SettingsNavRow { title: "Confirm before send"; detail: "With Return."; actionTitle: "Open" }
                SettingsDivider {}
                SettingsVoiceChip { voice: "warm ALTO"; selected: true; playing: false }
                SettingsDivider {}
                SettingsSlider { objectName: "slider"; title: "Speed"; from: 0; to: 2; value: 0.2
                                 onMoved: to => value = Math.min(to, 0.5) }
                SettingsSwitch { objectName: "switch"; text: "Refused"; isOn: false; onSwitched: isOn => sheet.heard += isOn }
                SettingsField { objectName: "field"; value: "kept"; onEdited: text => sheet.heard += text }
            }
        }
    })");
    stage.click("mode-a");
    stage.click("switch");
    stage.click("switch");
    EXPECT_EQ(sheet.property("heard").toString(), u"atruetrue"_s);

    QQuickItem &track = *stage.find("slider")->childItems().last();
    QTest::mouseClick(&stage.window, Qt::LeftButton, {}, track.mapToScene({300, 8}).toPoint());
    EXPECT_EQ(track.property("value").toDouble(), 0.5);
    QAccessible::queryAccessibleInterface(&track)->valueInterface()->setCurrentValue(0.3);
    EXPECT_EQ(stage.find("slider")->property("value").toDouble(), 0.3);
    stage.click("field");
    stage.press(Qt::Key_End);
    QInputMethodEvent composed;
    composed.setCommitString(u"日本"_s);
    QCoreApplication::sendEvent(stage.window.focusObject(), &composed);
    EXPECT_EQ(sheet.property("heard").toString(), u"atruetruekept日本"_s);
    stage.press(Qt::Key_Return);
    EXPECT_EQ(stage.find("field")->property("text").toString(), u"kept"_s);
    stage.savePicture(u"settings-controls"_s);
}

TEST(SettingsControls, aFieldsMenuPastesUnlessTheProgramThatHasTheTextHangs)
{
    ViewStage stage;
    FakePasteboard &pasteboard = stage.platform.use<FakePasteboard>(stage.platform.pasteboard);
    stage.show("SettingsColumn { width: 300; height: 200; SettingsField { objectName: 'field'; value: '' } }");
    QGuiApplication::clipboard()->setText(u"beans"_s);
    for (const bool doesAnswer : {false, true}) {
        pasteboard.doesAnswer = doesAnswer;
        stage.click("field", Qt::RightButton);
        stage.picture();
        stage.click("paste");
        EXPECT_EQ(stage.find("field")->property("text").toString(), doesAnswer ? u"beans"_s : QString());
    }
}

TEST_F(SettingsPaneView, thePersonasEditorStoresOnlyWhatIsTypedAndFollowsATemplate)
{
    open(u"soul"_s, 1300);
    stage.savePicture(u"settings-soul"_s);
    EXPECT_EQ(stage.find("personaEditor")->property("contentX").toDouble(), 0) << "the last letters are cut off";
    EXPECT_EQ(soulPersona(), QString());

    stage.click("personaEditor");
    stage.press(Qt::Key_A, Qt::ControlModifier);
    type("Be brief");
    EXPECT_EQ(soulPersona(), u"Be brief"_s);

    stage.press(Qt::Key_A, Qt::ControlModifier);
    stage.press(Qt::Key_Backspace);
    EXPECT_EQ(soulPersona(), QString());
    const QQuickItem &area = *stage.window.activeFocusItem();
    type("Be kind.");
    EXPECT_EQ(soulPersona(), u"Be kind."_s) << "without the default behind it";
    stage.press(Qt::Key_A, Qt::ControlModifier);
    stage.press(Qt::Key_Backspace);
    stage.press(Qt::Key_Tab);
    EXPECT_TRUE(area.property("text").toString().contains("Ilvane"_L1));

    stage.click("resetToTemplate");
    EXPECT_TRUE(soulPersona().contains("{{companionName}}"_L1));
    EXPECT_EQ(area.property("text").toString(), soulPersona());
}

TEST_F(SettingsPaneView, whoeverTriesTemplatesGetsTheirOwnPersonaBack)
{
    stage.app.companion()->applyCompanionName(u"Max"_s);
    soulPersona.set(u"You know my garden."_s);
    open(u"soul"_s, 1300);
    for (const char *tried : {"choice-pro_ops", "choice-calm_mentor", "resetToTemplate"})
        stage.click(tried);
    EXPECT_EQ(soulTemplateId(), u"calm_mentor"_s);
    EXPECT_FALSE(soulPersona().contains("garden"_L1));

    open(u"voice"_s);
    open(u"soul"_s, 1300);
    stage.click("choice-concise");
    stage.click("personaEditor");
    stage.press(Qt::Key_A, Qt::ControlModifier);
    type("Be brief");
    stage.click("undoTemplate");
    EXPECT_EQ(soulPersona(), u"You know my garden."_s);
    EXPECT_EQ(stage.app.companion()->companionName(), u"Max"_s);

    stage.app.companion()->applyCompanionName(u"Ada"_s);
    stage.click("undoTemplate");
    EXPECT_EQ(soulPersona(), u"Be brief"_s) << "what was typed since isn't lost";
    EXPECT_EQ(soulTemplateId(), u"concise"_s);
    EXPECT_EQ(stage.app.companion()->companionName(), u"Ada"_s);
}

TEST_F(SettingsPaneView, theHudsOwnBrainTakesAModelThatNoListKnows)
{
    hudUsesSharedBrain.set(false);
    hudLlmProvider.set(LLMProvider::AppleFoundation);
    open(u"hud"_s, 3000);
    EXPECT_FALSE(stage.find("hudModelField")->isVisible()) << "no brain, no model";
    stage.click("choice-local");
    stage.picture();
    clear("hudModelField");
    type("gemma3:4b");
    EXPECT_EQ(hudLlmModel(), u"gemma3:4b"_s);
    EXPECT_EQ(textOf("hudModelField"), u"gemma3:4b"_s);
    stage.savePicture(u"settings-hud"_s);
}

TEST_F(SettingsPaneView, aConnectorsSwitchKeepsTheKeysWhileItsToolsComeAndGo)
{
    desktopHarnessEnabled.set(true);
    open(u"connectors"_s, 2500);
    stage.click("enable-blender_mcp");
    settle();
    stage.savePicture(u"settings-advanced"_s);
    stage.click("enable-blender_eval_python");
    EXPECT_EQ(stage.app.activity()->statusMessage(), u"blender_eval_python · on"_s);

    stage.click("enable-blender_mcp");
    EXPECT_FALSE(connectorBlenderMCP());
    stage.press(Qt::Key_Space);
    EXPECT_TRUE(connectorBlenderMCP());
}
