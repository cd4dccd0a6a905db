#include "Desktop/Harness/DesktopHarnessService.h"

#include "Settings/ToolSettings.h"

#include "FakeApplications.h"
#include "TestHarness.h"

using namespace Qt::StringLiterals;

TEST(DesktopHarnessService, refusesInOrderAndSaysHowFarTheScriptCame)
{
    TestPlatform platform;
    auto &applications = platform.use<FakeApplications>(platform.applications);
    const auto expect = [](const char *task, bool confirmed, const char *part) {
        const QString line = wait(DesktopHarnessService::runTask(QString::fromUtf8(task), confirmed)).toolLine();
        EXPECT_PRED_FORMAT2(testing::IsSubstring, part, line.toStdString());
    };
    expect(" \n", true, "FAILED: desktop_task — task required");
    expect("Empty the Trash", false, "BLOCKED: desktop_task — Destructive");
    expect("Empty the Trash", true, "desktop_task is off.");
    BrillhavenSettings::desktopHarnessEnabled.set(true);
    expect("look", false, "CLI not installed.");

    installHarness(platform, "desktop-harness", "frontmost_app = list; labels = list; click_text = verify = str");
    expect(R"(a\''' then click 'Save')", false,
           "OK: desktop_task — TASK: a\\''' then click 'Save'\nFRONT: []\nLABELS: []\nCLICK: Save\n");
    installHarness(platform, "desktop-harness", "");
    expect("look", false, "PARTIAL: desktop_task — TASK: look");
    installHarness(platform, "desktop-harness", "sys.exit(3)");
    expect("look", false, "FAILED: desktop_task — exit 3 recovery=desktop-harness --doctor");

    applications.front = {12, {}, u"Bitwarden"_s, {}, {}};
    expect("look", false, "BLOCKED: desktop_task — Refusing desktop control of sensitive app Bitwarden");
}
