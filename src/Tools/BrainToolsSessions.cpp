/*
 * Describes the tools with which a language model looks at coding sessions, hands work to agents,
 * keeps timers and reminders, and reaches Blender. It is a table and runs nothing: an entry joins
 * a name and a phrase for people with the wording, parameters and permissions of the tool. The
 * session and agent tools carry a second wording under realtime, with parameters and a busy line
 * of its own; the reminder and Blender tools have none. An entry is placed either by its topics,
 * some with a rank, or by an offer, so a new one needs one of the two.
 */
#include "Tools/BrainToolFamilies.h"

using enum BrainTool::Parameter::Type;
using enum BrainTool::Parameter::Need;
using enum BrainTool::Topic;
using Asks = BrainTool::Asks;
using Offer = BrainTool::Offer;
using Realtime = BrainTool::Realtime;

// The list is built anew on each call and handed over by value, so a reference into it lasts only
// as long as the caller's copy. The flags here go together: an entry with onlyReads also has
// Asks::Never, but not the other way round, as setting a timer or cancelling a reminder changes
// something and still never asks. Sending work to an agent, and creating or running something in
// Blender, leave asks at its default. Reading the history of a session is the one session reader
// that isn't marked for remote turns, so don't copy that flag blindly from its neighbours.
QList<BrainTool> BrainToolFamilies::sessions()
{
    // Designated initialisers must follow the order in which BrainTool declares its members, and a
    // field left out takes its default. The entries of a parameter go by position instead, which
    // is why the realtime mode of continue_session spells out Optional before its list of words.
    // Both wordings of a tool are kept by hand and may differ: run_agent_task has cwd only in the
    // plain one, read_notch_state has reason only in the realtime one. Limits such as 5 seconds or
    // 40 messages are mere text here; the table doesn't enforce them.
    return {
        {.name = u"read_notch_state",
         .phrase = u"Look at the island",
         .description = u"Live Brillhaven panel state: sessions, tracked BH-ids, drop bag, status.",
         .realtime =
             Realtime{
                 .description =
                     u"Read the current Brillhaven panel: discovered coding sessions (Cursor/Claude/Grok), recent activity, agent health, and UI status. Use when the user asks what you can see or what's going on.",
                 .parameters = {{u"reason", String, u"Optional short reason for the refresh"}},
                 .busyLine = u"Reading the island…"},
         .onlyReads = true,
         .asks = Asks::Never,
         .isForRemoteTurns = true,
         .topics = Sessions},
        {.name = u"read_session_updates",
         .phrase = u"Look at your agents",
         .description = u"List coding sessions currently on the Brillhaven island (~20m live cards only).",
         .parameters = {{u"query", String, u"Filter: project, source, BH-XXXX, session id. Empty = all."}},
         .realtime =
             Realtime{
                 .description =
                     u"Status + recent activity for sessions currently on the Brillhaven island (~20m live cards only). Use for 'my sessions', what's Cursor doing, or project status. Does not include older disk history.",
                 .parameters =
                     {{u"query", String,
                       u"Optional filter: project name, source (cursor/claude/grok), session id, or cwd fragment. Empty = all island sessions."}},
                 .busyLine = u"Checking sessions…"},
         .onlyReads = true,
         .asks = Asks::Never,
         .isForRemoteTurns = true,
         .topics = Sessions | Everyday,
         .rank = 2},
        {.name = u"read_session_history",
         .phrase = u"Read what an agent was told",
         .description = u"Chat history for an island-visible session.",
         .parameters = {{u"query", String, u"Session id, project, source. Empty = freshest."},
                        {u"limit", Integer, u"Messages from end (default 40)."}},
         .realtime =
             Realtime{
                 .description =
                     u"Chat history for an island-visible coding session. Use when the user asks what was discussed or wants advice about a card on the island.",
                 .parameters =
                     {{u"query", String,
                       u"Session id, project name, source, or cwd fragment. Empty = most recent island session."},
                      {u"limit", Integer, u"How many messages from the end (default 40, max 80)."}},
                 .busyLine = u"Reading session history…"},
         .onlyReads = true,
         .asks = Asks::Never,
         .topics = Sessions,
         .rank = 3},
        {.name = u"read_day_recap",
         .phrase = u"Sum up the day",
         .description = u"Recap of a day's work from all coding sessions, closed ones too, + Brillhaven tracks.",
         .parameters = {{u"days_ago", Integer, u"0 is today (default), 1 yesterday"},
                        {u"days", Integer, u"How many days from then on (default 1)"}},
         .realtime =
             Realtime{
                 .description =
                     u"Recap of a day's work from all coding sessions, closed ones too, + Brillhaven tracks/activity. Use for 'what did we do today'.",
                 .parameters = {{u"days_ago", Integer, u"0 is today (default), 1 yesterday"},
                                {u"days", Integer, u"How many days from then on (default 1)"}},
                 .busyLine = u"Reading today's sessions…"},
         .onlyReads = true,
         .asks = Asks::Never,
         .isForRemoteTurns = true,
         .topics = Sessions,
         .rank = 6},
        {.name = u"continue_session",
         .phrase = u"Send this to an agent",
         .description =
             u"Paste a real work order into a live agent window (mode=paste) or sidecar. NEVER use this to “switch workspace” or “set working directory” on Grok/CLI — Grok Build cannot do that well. For open folder/project in Grok use open_grok with cwd= instead. If no such agent runs in the project, the last one there is resumed, else one starts (not Cursor: open that first).",
         .parameters =
             {{u"query", String,
               u"Agent and project: “codex in lantern”; “new codex in lantern” always starts one. Or BH-XXXX, or session id. If a result lists choices, call again with one of them.",
               Required},
              {u"message", String,
               u"Real coding GOAL/TASK — not switch-workspace instructions. With all that the user said about this work, as the agent hears nothing else of it: “but leave the fonts alone”. Empty only shows the agent, or opens one there",
               Required},
              {u"mode", String, u"paste (default), sidecar, or stop: ends what that agent is doing"},
              {u"force", Boolean, u"true to re-send even if the same handoff was just submitted (BH-002)."}},
         .realtime =
             Realtime{
                 .description =
                     u"Paste a high-quality work order into the user's live Cursor/Claude/Grok agent window so the user can watch. Prefer mode=paste for 'tell Cursor…' and for continuing project work; use mode=sidecar only when the user explicitly wants background work outside the UI. Always write message as a structured agent brief (GOAL / TASK / CONSTRAINTS / DONE WHEN), never a vague chat line.",
                 .parameters =
                     {{u"query", String,
                       u"Agent and project: “codex in lantern”; “new codex in lantern” always starts one. Or a session id or folder. If a result lists choices, call again with one of them",
                       Required},
                      {u"message", String,
                       u"Structured work order for the coding agent. It is typed into the live UI and must be executable alone: clear GOAL, concrete TASK steps, CONSTRAINTS (minimal diff, stay in project) and DONE WHEN verification. Expand the spoken intent, never a bare 'fix it' or 'continue', and keep all that the user said about this work: the agent hears nothing else of it. Multi-line markdown preferred. Empty only shows the agent, or opens one there",
                       Required},
                      {u"mode", String,
                       u"paste (default)=type into open window; sidecar=background Grok agent only when explicitly requested; stop=ends what that agent is doing",
                       Optional, u"paste sidecar stop"},
                      {u"force", Boolean,
                       u"true to re-send even if the same handoff was just submitted (BH-002 duplicate guard)"}},
                 .busyLine = u"Delegating to session…"},
         .usesFiles = true,
         .isLight = true,
         .topics = Sessions | Everyday,
         .rank = 1},
        {.name = u"run_agent_task",
         .phrase = u"Have an agent do this in the background",
         .question = {u"task", u"Have an agent do “%1” in the background?"},
         .description =
             u"Full multi-step agentic run via Brillhaven sidecar (Settings engine: native / Pi / Vaviru). Same tool loop as Pi agent — list/read/write/bash/grep/sessions. Use for scaffolds, multi-file work, deep builds.",
         .parameters = {{u"task", String,
                         u"Structured GOAL/TASK/CONSTRAINTS/DONE WHEN brief, with all that the user said about it.",
                         Required},
                        {u"cwd", String, u"Optional workspace path for the run (e.g. ~/Desktop/FocusTimer)."}},
         .realtime =
             Realtime{
                 .description =
                     u"Dispatch a background Grok agentic task (read/write/bash plus session tools). Only for work outside the live Cursor or project window, or when the user asks for sidecar/background work. The task field must be a structured agent brief (GOAL / TASK / CONSTRAINTS / DONE WHEN), not a vague one-liner.",
                 .parameters =
                     {{u"task", String,
                       u"Structured work order: GOAL, concrete steps, project grounding, constraints, and definition of done, with all that the user said about it.",
                       Required}},
                 .busyLine = u"Dispatching to agent…"},
         .outlastsTurn = true,
         .offer = Offer::ForWriting},
        {.name = u"set_timer",
         .phrase = u"Set a timer",
         .description = u"Start a spoken countdown. Parks nothing — fires a ding + spoken line when done.",
         .parameters = {{u"duration_seconds", Integer, u"Seconds (at least 5).", Required},
                        {u"label", String, u"Optional label, e.g. tea."}},
         .asks = Asks::Never,
         .topics = Reminders | Everyday,
         .rank = 1},
        {.name = u"set_reminder",
         .phrase = u"Set a reminder",
         .description =
             u"Speak a reminder after a delay. Use delay_seconds from now, or at for a day or a time of day.",
         .parameters = {{u"delay_seconds", Integer, u"Seconds from now (at least 5, at most a year)."},
                        {u"at", String, u"Local time, as 'yyyy-MM-dd HH:mm'"},
                        {u"message", String, u"What to say.", Required}},
         .asks = Asks::Never,
         .topics = Reminders,
         .rank = 2},
        {.name = u"list_reminders",
         .phrase = u"List your timers and reminders",
         .description = u"List pending timers and reminders.",
         .onlyReads = true,
         .asks = Asks::Never,
         .topics = Reminders | Calendar,
         .rank = 1},
        {.name = u"cancel_reminder",
         .phrase = u"Cancel a timer or reminder",
         .description = u"Cancel a timer, alarm or reminder by label, time, kind, or id prefix.",
         .parameters = {{u"query", String, u"timer / reminder / alarm / label / time / id prefix"}},
         .asks = Asks::Never,
         .topics = Reminders | Calendar,
         .rank = 3},
        {.name = u"blender_list_objects",
         .phrase = u"List the objects in Blender",
         .description = u"List objects in the open Blender scene (Blender MCP — must be enabled per-tool).",
         .onlyReads = true,
         .asks = Asks::Never,
         .offer = Offer::ByConnector},
        {.name = u"blender_create_object",
         .phrase = u"Create an object in Blender",
         .description = u"Create a mesh in Blender (Blender MCP — must be enabled per-tool).",
         .parameters = {{u"type", String, u"cube / sphere / empty / …"}, {u"name", String, u"Object name"}},
         .offer = Offer::ByConnector},
        {.name = u"blender_set_material",
         .phrase = u"Set a material in Blender",
         .description = u"Assign a material in Blender (Blender MCP — must be enabled per-tool).",
         .parameters = {{u"object", String, u"Object name"}, {u"material", String, u"Material name"}},
         .offer = Offer::ByConnector},
        {.name = u"blender_eval_python",
         .phrase = u"Run Python in Blender",
         .description = u"Run a short Python snippet in Blender (unsafe — must be enabled per-tool).",
         .parameters = {{u"code", String, u"Python source", Required}},
         .offer = Offer::ByConnector},
    };
}
