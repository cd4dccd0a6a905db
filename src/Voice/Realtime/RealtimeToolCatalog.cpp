#include "Voice/Realtime/RealtimeConfiguration.h"

using namespace Qt::StringLiterals;

namespace {

enum Type { String, Integer, Boolean };
enum Need { Optional, Required };

struct Parameter
{
    QStringView name;
    Type type;
    QStringView description = {};
    Need need = Optional;
    QStringView choices = {}; ///< with blanks between them
};

QJsonObject tool(QStringView name, QStringView description, std::initializer_list<Parameter> parameters = {})
{
    constexpr QLatin1StringView typeNames[] = {"string"_L1, "integer"_L1, "boolean"_L1};
    QJsonObject properties;
    QJsonArray required;
    for (const Parameter &parameter : parameters) {
        QJsonObject property{{"type"_L1, typeNames[parameter.type]}};
        if (!parameter.description.isEmpty())
            property["description"_L1] = parameter.description.toString();
        if (!parameter.choices.isEmpty())
            property["enum"_L1] = QJsonArray::fromStringList(parameter.choices.toString().split(u' '));
        properties[parameter.name] = property;
        if (parameter.need == Required)
            required << parameter.name.toString();
    }
    QJsonObject schema{{"type"_L1, "object"_L1}, {"properties"_L1, properties}};
    if (!required.isEmpty())
        schema["required"_L1] = required;
    return {{"type"_L1, "function"_L1},
            {"name"_L1, name.toString()},
            {"description"_L1, description.toString()},
            {"parameters"_L1, schema}};
}

} // namespace

const QJsonArray &RealtimeConfiguration::tools()
{
    static const QJsonArray
        catalog{
            tool(
                u"read_notch_state",
                u"Read the current Brillhaven panel: discovered coding sessions (Cursor/Claude/Grok), recent activity, agent health, and UI status. Use when the user asks what you can see or what's going on.",
                {{u"reason", String, u"Optional short reason for the refresh"}}),
            tool(
                u"read_session_updates",
                u"Status + recent activity for sessions currently on the Brillhaven island (~20m live cards only). Use for 'my sessions', what's Cursor doing, or project status. Does not include older disk history.",
                {{u"query", String,
                  u"Optional filter: project name, source (cursor/claude/grok), session id, or cwd fragment. Empty = all island sessions."}}),
            tool(
                u"read_session_history",
                u"Chat history for an island-visible coding session. Use when the user asks what was discussed or wants advice about a card on the island.",
                {{u"query", String,
                  u"Session id, project name, source, or cwd fragment. Empty = most recent island session."},
                 {u"limit", Integer, u"How many messages from the end (default 40, max 80)."}}),
            tool(
                u"read_day_recap",
                u"Recap of work from sessions currently on the island + Brillhaven tracks/activity. Use for 'what did we do today' about island-visible work only."),
            tool(
                u"continue_session",
                u"Paste a high-quality work order into the user's live Cursor/Claude/Grok agent window so the user can watch. Prefer mode=paste for 'tell Cursor…' and for continuing project work; use mode=sidecar only when the user explicitly wants background work outside the UI. Always write message as a structured agent brief (GOAL / TASK / CONSTRAINTS / DONE WHEN), never a vague chat line.",
                {{u"query", String,
                  u"Which session: project name, source (cursor/claude/grok), session id, or cwd fragment", Required},
                 {u"message", String,
                  u"Structured work order for the coding agent. It is typed into the live UI and must be executable alone: clear GOAL, concrete TASK steps, CONSTRAINTS (minimal diff, stay in project) and DONE WHEN verification. Expand the spoken intent, never a bare 'fix it' or 'continue'. Multi-line markdown preferred.",
                  Required},
                 {u"mode", String,
                  u"paste (default)=type into open window; sidecar=background Grok agent only when explicitly requested",
                  Optional, u"paste sidecar"},
                 {u"force", Boolean,
                  u"true to re-send even if the same handoff was just submitted (BH-002 duplicate guard)"}}),
            tool(
                u"configure_open_voice",
                u"Switch TTS profile / voice backend (Rivudero or Realtime), TTS profile (Fish Speech high_quality, anime_girl GPT-SoVITS, model_native), and optional TTS HTTP endpoint.",
                {{u"voice_backend", String, u"rivudero | openai_realtime"},
                 {u"tts_profile", String,
                  u"Only the Platform speech profile 'openai' remains; the earlier local profile was removed."},
                 {u"tts_endpoint", String, u"Unused — Platform OpenAI TTS only"},
                 {u"voice_ref", String, u"Optional path/URL to reference audio for cloning TTS"}}),
            tool(
                u"read_desktop",
                u"List the files and folders of the Desktop (or of a given path) plus a short open-windows brief. Use for Desktop files. For detailed open apps and windows prefer list_open_windows. To show the Desktop in the file manager use reveal_in_finder, not this alone.",
                {{u"path", String,
                  u"Optional folder path (default Desktop). Examples: Desktop, ~/Documents, /home/…/Desktop/brillhaven"}}),
            tool(
                u"create_folder",
                u"Create a real folder on disk. Default parent is Desktop. Use when the user wants a new project folder or any new directory. Returns the absolute path. Never claim a folder exists without calling this.",
                {{u"name", String, u"Folder name only (e.g. FocusTimer).", Required},
                 {u"parent", String, u"Optional parent path; empty = Desktop."}}),
            tool(
                u"list_open_windows",
                u"List running apps and their window titles. Use when the user asks what is open, which apps, which windows, or what they are looking at in other apps (not a screenshot).",
                {{u"reason", String}}),
            tool(u"open_app",
                 u"Open an app by name: Terminal, Files, Browser, Cursor, Settings, etc. Instant if already running.",
                 {{u"name", String, u"App name or bundle id (e.g. Terminal, Files, Browser, Cursor)", Required}}),
            tool(
                u"open_path",
                u"INSTANT: Open a website, file or folder. Prefer this for 'open that GitHub page', 'open this file' or 'open Downloads'. Web addresses go to the browser, folders to the file manager, files to their default application.",
                {{u"target", String,
                  u"A web address (full, or such as github.com/owner/repo), Desktop/Downloads/Documents, a ~/ path or an absolute path.",
                  Required}}),
            tool(
                u"reveal_in_finder",
                u"INSTANT: Open the file manager showing a folder (or select a file). Use for 'show my Desktop', 'open this folder in the file manager'. Default path is Desktop.",
                {{u"path", String,
                  u"Folder or file path. Empty or 'Desktop' = ~/Desktop. Also Documents, Downloads, ~/, or absolute paths."}}),
            tool(
                u"open_terminal",
                u"Open Terminal, optionally at a working directory. Use when user says open Terminal / open a shell / terminal at this project.",
                {{u"cwd", String, u"Optional folder path for the new Terminal window (e.g. ~/Desktop/brillhaven)."}}),
            tool(
                u"run_agent_task",
                u"Dispatch a background Grok agentic task (read/write/bash plus session tools). Only for work outside the live Cursor or project window, or when the user asks for sidecar/background work. The task field must be a structured agent brief (GOAL / TASK / CONSTRAINTS / DONE WHEN), not a vague one-liner.",
                {{u"task", String,
                  u"Structured work order: GOAL, concrete steps, project grounding, constraints, and definition of done.",
                  Required}}),
            tool(
                u"arrange_terminals", u"Split-screen, tile or organise the terminal windows on the display under the mouse. Use for split screen, arranging, tiling or stacking terminals. For 'tabs in different windows' or 'separate my tabs' set detach_tabs=true so each Terminal or iTerm tab becomes its own window first, then tile.", {{u"layout", String, u"auto = smart by count; split = left/right; vertical = top/bottom stack; grid = 2x2+; triple = big left + stacked right. Default auto.", Optional, u"auto split vertical grid columns triple"}, {u"scope", String, u"active = terminals tied to coding sessions (fallback all); all = every terminal window; sessions = only session-related. Default active.", Optional, u"active all sessions"}, {u"detach_tabs", Boolean, u"true = move Terminal/iTerm tabs into separate windows before tiling. Use when the user says tabs, different windows, or separate sessions that are still tabbed. Multi-tab windows also auto-detach when detected."}}),
            tool(u"mac_labels", u"List Accessibility labels on the frontmost app (or a named app).",
                 {{u"app", String, u"Optional app name; default frontmost"},
                  {u"limit", Integer, u"Max labels (default 40)"}}),
            tool(u"mac_ax_snapshot", u"Compact Accessibility tree for the frontmost app (or a named app).",
                 {{u"app", String}, {u"max_nodes", Integer, u"Cap (default 120)"}}),
            tool(u"mac_click_label", u"Click UI by accessibility label (AXPress). Use exact=true for Play/Pause.",
                 {{u"label", String, u"Button or menu title", Required},
                  {u"app", String},
                  {u"role", String, u"Optional AX role e.g. AXButton"},
                  {u"exact", Boolean}}),
            tool(u"mac_set_field", u"Set a text field by nearby AX label.",
                 {{u"field", String, {}, Required}, {u"value", String, {}, Required}, {u"app", String}}),
            tool(u"mac_verify", u"After a UI change: frontmost + label sample. Use before claiming success.",
                 {{u"note", String}, {u"app", String}}),
        };
    return catalog;
}
