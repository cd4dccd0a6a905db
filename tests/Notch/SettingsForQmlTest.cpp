#include "Settings/SettingsChoices.h"

#include "Support.h"

#include <QQmlComponent>
#include <QQmlEngine>

TEST(SettingsForQml, keepsCasesOfOneNameApart)
{
    QQmlEngine engine;
    QQmlComponent component(&engine);
    component.setData(R"(import QtQuick
                         import Brillhaven
                         QtObject {
                             property int posture: BrillhavenSettings.ToolApprovalPosture.Off
                             property int style: BrillhavenSettings.ResourceMonitorStyle.Off
                         })", {});
    const std::unique_ptr<QObject> object(component.create());
    ASSERT_TRUE(object) << component.errorString().toStdString();
    EXPECT_EQ(object->property("posture").toInt(), int(BrillhavenSettings::ToolApprovalPosture::Off));
    EXPECT_EQ(object->property("style").toInt(), int(BrillhavenSettings::ResourceMonitorStyle::Off));
}
