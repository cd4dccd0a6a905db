/*
 * Holds fixed wording as compile-time UTF-16 views over string literals, with no logic of its own.
 * The passages differ in how they join the text around them: the two with "sidecar" names open
 * with a line end and a blank line, so they can follow other text directly, while the other two
 * begin with their first visible character and need a break from whoever joins them. None of them
 * ends with a line break.
 */
#pragma once

#include <QStringView>

/// The fixed passages of a work order.
namespace WorkOrderTexts {

// The u prefix of the first piece holds for the whole joined literal. A new line of text needs its
// own \n: the bullet about the working directory spans two source lines but stays one line.
inline constexpr QStringView constraintsAndDefinitionOfDone =
    u"## Constraints\n"
    "- Stay inside this project / cwd unless the task explicitly requires otherwise.\n"
    "- Prefer minimal, reviewable diffs; do not drive-by refactor.\n"
    "- Do not invent files, APIs, or test results — read the codebase first.\n"
    "- If blocked (missing secrets, unclear scope), stop and report the blocker clearly.\n"
    "- Do not open unrelated apps or switch projects.\n"
    "- Do NOT try to change this session’s working directory / workspace mid-chat (no metadata edits, no “set "
    "cwd”). Workspace is fixed at CLI launch.\n"
    "- Start working immediately; do not wait for further confirmation unless blocked.\n"
    "\n"
    "## Definition of done\n"
    "- Implement or investigate the goal above with concrete evidence (paths, commands, outcomes).\n"
    "- Summarize what changed and how to verify (build/test/manual check).\n"
    "- If unfinished, list exact next steps.";

// A single bullet without any line break, meant to stand in a list.
inline constexpr QStringView weakWorkspaceNote =
    u"- Workspace note: this session is not rooted in a project folder. Do not try to “switch workspace” "
    "mid-session — work with absolute paths only, or wait for Brillhaven to open a fresh CLI with --cwd.";

inline constexpr QStringView sidecarRuntimeNotes =
    u"\n\n"
    "## Runtime notes\n"
    "- You have tools: list_dir, read_file, write_file, bash, grep, and session history helpers.\n"
    "- Ground all work in the project cwd. Do not open Terminal GUI apps.\n"
    "- Answer in clear prose; no drawing board.";

/// For a task without a session.
inline constexpr QStringView sidecarConstraints = u"\n\n"
                                                  "## Constraints\n"
                                                  "- Prefer the user's open project if one is known from context.\n"
                                                  "- Minimal diffs; verify with evidence; no invented results.\n\n"
                                                  "## Definition of done\n"
                                                  "- Deliver the outcome or a clear blocker with next steps.";

} // namespace WorkOrderTexts
