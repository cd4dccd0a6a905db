#pragma once

#include <QStringView>

/// The fixed passages of what a turn tells the brain, and the user.
namespace TurnTexts {

/// In the status line at a turn's end. The answer may be a refusal or a question back, of which "Done" would be untrue.
inline constexpr QStringView answered = u"Answered";

/// For the brain, which would else go on with it at the next question.
inline constexpr QStringView stopped = u"the user stopped this before it was finished";

inline constexpr QStringView planningBlock =
    uR"(The user wants a concrete improvement plan / logical next moves (when planning).

FORBIDDEN empty corporate plans:
- "fix tool access" / accessibility without naming a real tool or error
- "user feedback loop" / gather feedback
- "optimize performance" without a measured issue
- "update documentation"
- "establish a testing framework"
- "Would you like to proceed?"

Every Next item must name a real file, feature, error or piece of uncommitted work
of the project that is planned, from the evidence.

Use tools if useful: read_session_history, list_dir, read_file, desktop_overview.
Prefer substance from the seed below + tools over generic process advice.

## PLANNING SEED
)";

inline constexpr QStringView wakeWords = u"- Wake words: off (use {talk} or Talk)";

/// Else a brain makes up an answer to "How do I dictate?".
inline constexpr QStringView usage =
    u"- How the user uses Brillhaven: hold {type} and speak to dictate into any program, hold {talk} to ask aloud. You can't "
    u"change Brillhaven or yourself, as your voice, face, name, text size or memory; the user can. Before you answer on "
    u"that, or on any use of Brillhaven, read_file {files}/docs/features.md; on what leaves this computer, {files}/README.md.";

inline constexpr QStringView noSessions =
    u"- Coding sessions on island (live ~20m): none visible right now\n"
    u"- When the user asks about \"my sessions\", only island cards count — do not invent or dig for older disk history.";

inline constexpr QStringView sessionRules =
    u"- read_session_updates / read_session_history only see these island sessions.\n"
    u"- To steer a session use continue_session (paste into the live window).";

inline constexpr QStringView sidecarToolRefusal =
    u"use a live agent window.\n"
    u"Small files/list/grep run on this computer. For this tool, use continue_session into Grok / Claude / Cursor.";

} // namespace TurnTexts
