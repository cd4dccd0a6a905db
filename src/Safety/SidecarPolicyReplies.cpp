#include "Safety/SidecarPolicy.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

QString SidecarPolicy::refuseDeepRun(const QString &taskPreview)
{
    const QString task = Text::first(taskPreview.trimmed(), 80);
    return u"FAILED: run_agent_task — use a live agent window.\n"
           "SPEAK: I'll send that to a live agent window so you can watch.\n"
           "CHAT:\n"
           "Brillhaven does small work in the notch. Multi-step coding belongs in Grok / Claude / Cursor / Codex.\n"
           "Call `continue_session` (or `open_grok` / `open_agent` if none is live).\n"_s
        + (task.isEmpty() ? QString() : "Task: "_L1 + task);
}

QString SidecarPolicy::refuseHeavyBash(const QString &command)
{
    return u"FAILED: bash — too big for the notch.\n"
           "SPEAK: That's a job for your agent window — I can paste it there.\n"
           "CHAT:\n"
           "The notch runs inspect-only shell (ls, git status, mkdir). For `%1` call continue_session into the live "
           "project session so you can track it."_s.arg(Text::first(command, 100));
}

QString SidecarPolicy::sidecarOffResult(const QString &tool)
{
    return u"FAILED: %1 — use a live agent window.\n"
           "SPEAK: I can do that in a live agent window instead.\n"
           "CHAT:\n"
           "Small files/list/grep run on this computer. For this tool, use continue_session into Grok / Claude / Cursor."_s
               .arg(tool);
}
