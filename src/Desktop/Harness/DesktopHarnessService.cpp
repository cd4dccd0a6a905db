#include "Desktop/Harness/DesktopHarnessService.h"

#include "Desktop/Control/DesktopSafetyPolicy.h"
#include "Desktop/Control/DesktopScene.h"
#include "Desktop/DesktopAuditLog.h"
#include "Desktop/Harness/HarnessBinaryLookup.h"
#include "Desktop/Harness/HarnessRun.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum MacActionResult::Status;

constexpr QStringView action = u"desktop_task";
constexpr QStringView steps = uR"python(
print("TASK:", TASK)
print("FRONT:", frontmost_app())
print("LABELS:", labels()[:30])
import re
found = re.search(r"click\s+['\"]([^'\"]+)['\"]", TASK, re.I) or re.search(r"click\s+([A-Za-z][A-Za-z0-9 ]{1,40})", TASK, re.I)
if found:
    try:
        print("CLICK:", click_text(found.group(1).strip()))
    except Exception as error:
        print("CLICK_ERR:", error)
print("VERIFY:", verify(TASK[:80]))
print("DONE")
)python";

static MacActionResult refusal(MacActionResult::Status status, const QString &detail, const QString &recovery = {})
{
    return {status, action.toString(), detail, {}, recovery};
}

QCoro::Task<MacActionResult> DesktopHarnessService::runTask(QString task, bool confirmed, std::stop_token stop)
{
    task = task.trimmed();
    if (task.isEmpty())
        co_return refusal(Failed, u"task required"_s);
    if (DesktopSafetyPolicy::isDestructiveDesktopTask(task) && !confirmed) {
        co_return refusal(Blocked, u"Destructive desktop task needs confirm=true after user agrees."_s,
                          u"Ask the user, then retry with confirm=true."_s);
    }
    if (!BrillhavenSettings::desktopHarnessEnabled()) {
        co_return refusal(Blocked,
                          u"desktop_task is off. Settings → Advanced → Connectors → Desktop harness, or use "
                          "mac_click_label / mac_labels."_s,
                          u"Enable Desktop harness or use native AX tools."_s);
    }
    const QString binary = co_await Background::ResultOf([home = Platform::current().folders.home] {
        return HarnessBinaryLookup::which(u"desktop-harness"_s,
                                          {home + "/.local/bin/desktop-harness"_L1,
                                           u"/opt/homebrew/bin/desktop-harness"_s,
                                           u"/usr/local/bin/desktop-harness"_s});
    });
    if (binary.isEmpty()) {
        co_return refusal(Failed, u"desktop-harness CLI not installed."_s,
                          u"Install desktop-harness into ~/.local/bin or onto the search path."_s);
    }
    if (const auto sensitive = (co_await DesktopScene::of({})).refusal())
        co_return refusal(Blocked, *sensitive, u"Switch apps."_s);

    const QString script = "import json\nTASK = "_L1 + HarnessRun::quoted(task) + steps.toString();
    const auto output = co_await HarnessRun::run({binary, script, 90s, HarnessRun::extendedEnvironment()}, stop);
    if (!output)
        co_return refusal(Failed, output.error(), u"desktop-harness --doctor"_s);
    DesktopAuditLog::append(action.toString(), {{u"bytes"_s, QString::number(Text::count(output->text))}});
    const QString detail = Text::first(output->text.trimmed(), 3500);
    co_return MacActionResult{output->isComplete ? Ok : Partial,
                              action.toString(),
                              detail.isEmpty() ? u"Harness finished with no output."_s : detail,
                              {{u"binary"_s, binary}}};
}
