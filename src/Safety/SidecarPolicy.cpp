#include "Safety/SidecarPolicy.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

TurnAnswer SidecarPolicy::deepRunAnswer()
{
    return {u"That is work for a coding agent, and I haven't handed it to one. Tell me who should get it, as in “tell "
            "Claude in lantern to fix the failing test”."_s,
            u"That's work for a coding agent, and I haven't handed it to one. Tell me who should get it."_s};
}

QString SidecarPolicy::refuseDeepRun(const QString &taskPreview)
{
    const QString task = Text::first(taskPreview.trimmed(), 80);
    return u"use a live agent window.\n"
           "Brillhaven does small work in the island. Multi-step coding belongs in Grok / Claude / Cursor / Codex.\n"
           "Call `continue_session`: if none is live, it starts one.\n"_s
        + (task.isEmpty() ? QString() : "Task: "_L1 + task);
}
