#include "Desktop/Connectors/ConnectorCatalog.h"
#include "Desktop/Connectors/ConnectorToolPolicy.h"
#include "Settings/ToolSettings.h"

#include "TestWorkspace.h"

using namespace Qt::StringLiterals;
using namespace ConnectorToolPolicy;

using Connectors = WorkspaceTest;

TEST_F(Connectors, aToolIsOfferedOnlyWithBothSwitchesOn)
{
    const Tool blender = *tool(u"blender_eval_python"_s);
    setEnabled(blender, true);
    EXPECT_TRUE(isEnabled(blender));
    EXPECT_EQ(filterAllowed({blender.name, u"desktop_task"_s, u"mac_labels"_s}), QSet{u"mac_labels"_s});

    BrillhavenSettings::connectorBlenderMCP.set(true);
    BrillhavenSettings::desktopHarnessEnabled.set(true);
    BrillhavenSettings::browserHarnessEnabled.set(true);
    setEnabled(*tool(u"browser_task"_s), false);
    EXPECT_EQ(enabledToolNames(), (QSet{blender.name, u"desktop_task"_s}));

    BrillhavenSettings::persist(R"({"blender_mcp.blender_eval_python": true, "a": 1})"_ba, u"brillhaven.connectorToolEnabled");
    EXPECT_FALSE(isEnabled(blender));
}

TEST_F(Connectors, findsEachSkillOnceWithItsDescription)
{
    prepare(uR"(skill() { mkdir -p ~/$1; printf -- "$2" > ~/$1/SKILL.md; }
        skill .grok/skills/beta '---\r\ndescription: "Does things"\r\n'
        skill .agents/skills/beta 'description: Another'
        skill .codex/skills/Gamma '# A heading that is long\nshort'
        skill project/skills/alpha 'name: a long name\ndescription: Never reached'
        skill .codex/skills/.hidden ''; mkdir ~/.codex/skills/none)"_s);
    QStringList found;
    for (const auto &skill : ConnectorCatalog::installedSkills(home, project))
        found << skill.id + u'=' + skill.detail;
    EXPECT_EQ(found.join(u'|'), u"skill.alpha=name: a long name|skill.beta=Does things|skill.Gamma=Installed skill"_s);
}
