#include "Tools/BrainToolFamilies.h"

using enum BrainTool::Parameter::Type;
using enum BrainTool::Parameter::Need;
using enum BrainTool::Topic;
using Asks = BrainTool::Asks;
using Offer = BrainTool::Offer;
using Realtime = BrainTool::Realtime;

QList<BrainTool> BrainToolFamilies::desktop()
{
    return {
        {.name = u"browser_task",
         .phrase = u"Do this in your browser",
         .description =
             u"Optional Chrome/Chromium CDP control via browser-harness (Settings → Advanced → Guardrails → Browser control). Use when the user wants clicks/typing/deletes in a real browser tab (e.g. Gmail spam). Requires opt-in + accepted terms. Destructive tasks need confirm=true after the user agrees. Not Firefox — Chrome with remote debugging.",
         .parameters = {{u"task", String, u"What to do in the browser (e.g. delete all spam in Gmail)", Required},
                        {u"page_hint", String, u"Optional URL/title context from HUD underlay"},
                        {u"confirm", Boolean, u"true only after user confirmed a destructive action"}},
         .topics = Programs,
         .rank = 6},
        {.name = u"open_path",
         .otherNames = {u"open_url"},
         .phrase = u"Open a page, file or folder",
         .description =
             u"INSTANT open for websites, files, or folders. URLs (https://… or github.com/…) open in the default browser. Folders open in the file manager; files open with the default app. Prefer this over planning or bash when the user says open a site/file/folder. “Pull up X on my GitHub” / “open my GitHub repo X” → https://github.com/<login>/<repo> unless they gave owner/repo (without a known login: the clone’s own remote).",
         .parameters = {{u"target", String, u"URL, ~/path, Desktop, Downloads, Documents, or absolute path", Required}},
         .realtime =
             Realtime{
                 .description =
                     u"INSTANT: Open a website, file or folder. Prefer this for 'open that GitHub page', 'open this file' or 'open Downloads'. Web addresses go to the browser, folders to the file manager, files to their default application.",
                 .parameters =
                     {{u"target", String,
                       u"A web address (full, or such as github.com/owner/repo), Desktop/Downloads/Documents, a ~/ path or an absolute path.",
                       Required}},
                 .busyLine = u"Opening…"},
         .isLight = true,
         .topics = Programs | Everyday,
         .rank = 1},
        {.name = u"reveal_in_finder",
         .phrase = u"Show this in the file manager",
         .description = u"INSTANT: Open the file manager showing a folder (default Desktop) or select a file.",
         .parameters = {{u"path", String, u"Desktop, Documents, Downloads, ~/, or absolute path."}},
         .realtime =
             Realtime{
                 .description =
                     u"INSTANT: Open the file manager showing a folder (or select a file). Use for 'show my Desktop', 'open this folder in the file manager'. Default path is Desktop.",
                 .parameters =
                     {{u"path", String,
                       u"Folder or file path. Empty or 'Desktop' = ~/Desktop. Also Documents, Downloads, ~/, or absolute paths."}},
                 .busyLine = u"Opening the file manager…"},
         .asks = Asks::Never,
         .isLight = true,
         .topics = Files,
         .rank = 7},
        {.name = u"open_terminal",
         .phrase = u"Open a terminal",
         .description =
             u"Open Terminal at an optional folder. A command argument runs in that Terminal only after the captain approves that exact call on this computer. Bare open_terminal is only a shell — for Grok CLI prefer open_grok.",
         .parameters = {{u"cwd", String, u"Optional folder path"},
                        {u"command", String, u"Optional shell command to run (e.g. grok)."}},
         .realtime =
             Realtime{
                 .description =
                     u"Open Terminal, optionally at a working directory. Use when user says open Terminal / open a shell / terminal at this project.",
                 .parameters = {{u"cwd", String,
                                 u"Optional folder path for the new Terminal window (e.g. ~/Desktop/brillhaven)."}},
                 .busyLine = u"Opening Terminal…"},
         .asks = Asks::IfStrict,
         .isLight = true,
         .topics = Programs,
         .rank = 3},
        {.name = u"open_grok",
         .phrase = u"Open Grok",
         .description =
             u"Open the Grok CLI in Terminal with workspace set via `grok --cwd <folder>`. Use when the user asks for Grok / open a folder or project in Grok. ALWAYS pass cwd when they name a folder/project so the terminal workspace matches. NOT open_terminal alone, and NOT open_path (file manager).",
         .parameters = {{u"cwd", String, u"Project/folder path for the Grok workspace (strongly preferred)."}},
         .asks = Asks::IfStrict,
         .isLight = true,
         .topics = Sessions,
         .rank = 5},
        {.name = u"open_agent",
         .phrase = u"Open a coding agent",
         .description =
             u"Open a coding-agent CLI in Terminal (or Cursor desktop). agent: cursor | claude | codex | grok | vaviru | pi | opencode{ | agent}. When the user names a folder/project, pass cwd so the agent starts in that workspace. Prefer this over bare open_terminal; never open_path for agent workspace opens.",
         .parameters = {{u"agent", String, u"cursor, claude, codex, grok, vaviru, pi{, agent}, or opencode", Required},
                        {u"cwd", String, u"Project/folder path for the agent workspace"}},
         .asks = Asks::IfStrict,
         .isLight = true,
         .topics = Sessions | Programs,
         .rank = 4},
        {.name = u"arrange_terminals",
         .phrase = u"Arrange your terminals",
         .description =
             u"Tile terminal windows on the display under the mouse. For “tabs in different windows” / “separate my tabs”, set detach_tabs=true. For “organize all my sessions”, prefer organize_sessions.",
         .parameters = {{u"layout", String, u"auto|split|vertical|grid|columns|triple"},
                        {u"scope", String, u"active|all|sessions"},
                        {u"detach_tabs", Boolean,
                         u"true = split tabs into separate windows first (default auto if multi-tab)"}},
         .realtime =
             Realtime{
                 .description =
                     u"Split-screen, tile or organise the terminal windows on the display under the mouse. Use for split screen, arranging, tiling or stacking terminals. For 'tabs in different windows' or 'separate my tabs' set detach_tabs=true so each Terminal or iTerm tab becomes its own window first, then tile.",
                 .parameters =
                     {{u"layout", String,
                       u"auto = smart by count; split = left/right; vertical = top/bottom stack; grid = 2x2+; triple = big left + stacked right. Default auto.",
                       Optional, u"auto split vertical grid columns triple"},
                      {u"scope", String,
                       u"active = terminals tied to coding sessions (fallback all); all = every terminal window; sessions = only session-related. Default active.",
                       Optional, u"active all sessions"},
                      {u"detach_tabs", Boolean,
                       u"true = move Terminal/iTerm tabs into separate windows before tiling. Use when the user says tabs, different windows, or separate sessions that are still tabbed. Multi-tab windows also auto-detach when detected."}},
                 .busyLine = u"Arranging terminals…"},
         .asks = Asks::Never,
         .offer = Offer::ForArranging,
         .topics = Windows,
         .rank = 1},
        {.name = u"organize_sessions",
         .phrase = u"Arrange your agents' windows",
         .description =
             u"Put all active agent sessions on screen: detach multi-tabs and tile windows. Use when the user says organize my sessions / put my agents on screen / tile my agents. Does not rename terminals.",
         .parameters = {{u"layout", String, u"auto|grid|split|vertical|columns|triple"}},
         .asks = Asks::Never,
         .offer = Offer::ForArranging,
         .isLight = true,
         .topics = Windows,
         .rank = 2},
        {.name = u"mac_labels",
         .phrase = u"Read the labels in a window",
         .description =
             u"AX labels on frontmost app (or app=), and the text that stands in its window. Fast structured see.",
         .parameters = {{u"app", String, u"Optional app name; default frontmost"},
                        {u"limit", Integer, u"Max labels (default 40)"}},
         .realtime = Realtime{.description = u"List Accessibility labels on the frontmost app (or a named app).",
                              .parameters = {{u"app", String, u"Optional app name; default frontmost"},
                                             {u"limit", Integer, u"Max labels (default 40)"}},
                              .busyLine = u"Reading labels…"},
         .onlyReads = true,
         .asks = Asks::Never,
         .topics = Screen,
         .rank = 1},
        {.name = u"mac_ax_snapshot",
         .phrase = u"Read the controls in a window",
         .description = u"Compact Accessibility tree nodes for frontmost (or app=).",
         .parameters = {{u"app", String, u"Optional app name"}, {u"max_nodes", Integer, u"Cap (default 120)"}},
         .realtime = Realtime{.description = u"Compact Accessibility tree for the frontmost app (or a named app).",
                              .parameters = {{u"app", String}, {u"max_nodes", Integer, u"Cap (default 120)"}},
                              .busyLine = u"Reading UI tree…"},
         .onlyReads = true,
         .asks = Asks::Never,
         .topics = Screen,
         .rank = 7},
        {.name = u"mac_click_label",
         .phrase = u"Click in a window",
         .description = u"Click UI by accessibility label (AXPress preferred). exact=true for Play/Pause.",
         .parameters = {{u"label", String, u"Button/menu title to click", Required},
                        {u"app", String, u"Optional app name"},
                        {u"role", String, u"Optional AX role e.g. AXButton"},
                        {u"exact", Boolean, u"Require exact title/label match"}},
         .realtime =
             Realtime{.description = u"Click UI by accessibility label (AXPress). Use exact=true for Play/Pause.",
                      .parameters = {{u"label", String, u"Button or menu title", Required},
                                     {u"app", String},
                                     {u"role", String, u"Optional AX role e.g. AXButton"},
                                     {u"exact", Boolean}},
                      .busyLine = u"Clicking…"},
         .isLight = true,
         .topics = Screen,
         .rank = 2},
        {.name = u"mac_set_field",
         .phrase = u"Fill in a field",
         .description =
             u"Set a text field by nearby AX label (set value or click+type). An office's pages, cells and slides are the user's to write: give him the text.",
         .parameters = {{u"field", String, u"Field label / title", Required},
                        {u"value", String, u"Text to enter", Required},
                        {u"app", String, u"Optional app name"}},
         .realtime =
             Realtime{
                 .description = u"Set a text field by nearby AX label.",
                 .parameters = {{u"field", String, {}, Required}, {u"value", String, {}, Required}, {u"app", String}},
                 .busyLine = u"Setting field…"},
         .topics = Screen,
         .rank = 3},
        {.name = u"mac_verify",
         .phrase = u"Check a window",
         .description = u"After a UI change: frontmost + label sample. Use before claiming success.",
         .parameters = {{u"note", String, u"What you expected"}, {u"app", String, u"Optional app"}},
         .realtime =
             Realtime{.description = u"After a UI change: frontmost + label sample. Use before claiming success.",
                      .parameters = {{u"note", String}, {u"app", String}}},
         .onlyReads = true,
         .asks = Asks::Never,
         .topics = Screen,
         .rank = 4},
        {.name = u"media_transport",
         .phrase = u"See whether something is playing",
         .description = u"Read Play/Pause transport state without clicking. Never spam Space.",
         .parameters = {{u"app", String, u"Optional player app name"}},
         .onlyReads = true,
         .asks = Asks::Never,
         .isForRemoteTurns = true,
         .topics = Screen,
         .rank = 5},
        {.name = u"ensure_media_playing",
         .phrase = u"Start playing",
         .description = u"If paused, press Play once (exact). If already playing, no-op. No Space toggle.",
         .parameters = {{u"app", String, u"Optional player app"}},
         .asks = Asks::Never,
         .topics = Screen,
         .rank = 6},
        {.name = u"desktop_task",
         .phrase = u"Do this on your desktop",
         .description =
             u"Optional multi-step desktop-harness CLI (Settings → Advanced → Connectors). Prefer native mac_* tools first.",
         .parameters = {{u"task", String, u"What to do on the desktop", Required},
                        {u"confirm", Boolean, u"true only after user confirms destructive work"}},
         .outlastsTurn = true},
        {.name = u"configure_open_voice",
         .phrase = u"Change the voice",
         .description = u"Switch voice backend / TTS profile / endpoint.",
         .parameters = {{u"voice_backend", String, u"rivudero|openai_realtime"},
                        {u"tts_profile", String, u"high_quality|anime_girl|model_native|kokoro_light"},
                        {u"tts_endpoint", String, u"TTS base URL"},
                        {u"voice_ref", String, u"Reference wav"}},
         .realtime =
             Realtime{
                 .description =
                     u"Switch TTS profile / voice backend (Rivudero or Realtime), TTS profile (Fish Speech high_quality, anime_girl GPT-SoVITS, model_native), and optional TTS HTTP endpoint.",
                 .parameters =
                     {{u"voice_backend", String, u"rivudero | openai_realtime"},
                      {u"tts_profile", String,
                       u"Only the Platform speech profile 'openai' remains; the earlier local profile was removed."},
                      {u"tts_endpoint", String, u"Unused — Platform OpenAI TTS only"},
                      {u"voice_ref", String, u"Optional path/URL to reference audio for cloning TTS"}}},
         .offer = Offer::ForPlanning},
    };
}
