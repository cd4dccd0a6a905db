#include "Notch/AppForQml.h"

#include "Support.h"
#include "TestPlatform.h"

#include <QQmlComponent>

using namespace Qt::StringLiterals;

constexpr char view[] = R"(
import QtQuick
import Brillhaven

Item {
    readonly property string seen: [
        App.talk.status === AgentStatuses.AgentStatus.Offline,
        App.chat.islandConfirm?.tool ?? "none",
        App.chat.chatInlinePrompt?.actions[0].title ?? "none",
        lines.count > 0 ? lines.itemAt(0).objectName : "none",
        problems.count > 0 ? problems.itemAt(0).objectName : "none",
    ].join()

    Repeater {
        id: lines
        model: App.chat.orchestratorChatModel
        Item {
            required property orchestratorChatMessage item
            objectName: item.role === OrchestratorChatMessage.Role.Assistant ? item.text : ""
        }
    }
    Repeater {
        id: problems
        model: App.health.healthStripItems
        Item {
            required property healthStripItem modelData
            objectName: modelData.severity === HealthStripItem.Severity.Danger ? modelData.actionLabel : ""
        }
    }
})";

TEST(RecordsForQml, viewsReadRecordsListsAndWhatIsAbsent)
{
    const TestPlatform platform;
    AppState app;
    AppForQml::state = &app;
    QQmlEngine engine;
    engine.addImportPath(u"qrc:/"_s);
    QQmlComponent component(&engine);
    component.setData(view, {});
    const std::unique_ptr<QObject> root(component.create());
    ASSERT_TRUE(root) << component.errorString().toStdString();
    EXPECT_EQ(root->property("seen").toString(), u"true,none,none,none,none"_s);

    app.chat()->setIslandConfirm(IslandConfirm{.tool = u"shell"_s});
    app.chat()->setChatInlinePrompt(ChatInlinePrompt{.actions = {{.title = u"Allow"_s}}});
    app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::Assistant, u"Hel"_s);
    app.health()->setHealthStripItems({{.severity = HealthStripItem::Severity::Danger, .actionLabel = u"Fix"_s}});
    EXPECT_EQ(root->property("seen").toString(), u"true,shell,Allow,Hel,Fix"_s);

    auto lines = app.chat()->orchestratorChat();
    lines[0].text += u"lo"_s;
    app.chat()->publishChat(lines);
    EXPECT_EQ(root->property("seen").toString(), u"true,shell,Allow,Hello,Fix"_s);
}
