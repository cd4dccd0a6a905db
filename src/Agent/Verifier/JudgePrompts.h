#pragma once

#include <QStringView>

/// What a judge is told.
namespace JudgePrompts {

inline constexpr QStringView light = u"DEPTH=light (low blast radius — note/short reply).\n"
                                     u"Skim only: clarity + one factual risk. Max 2 findings. Be brief.";

inline constexpr QStringView standard = u"DEPTH=standard.\n"
                                        u"Check claims, completeness, obvious missing caveats. 2–4 findings.";

inline constexpr QStringView hard =
    u"DEPTH=hard (research / coding / destructive tools).\n"
    u"Try to break it: invented URLs, wrong APIs, DIY coding when policy forbids, unsafe shell, missing risks, incomplete handoff. 3–8 concrete findings. Prefer fail over pass when sources look fabricated.\n"
    u"\n"
    u"Calibration (do not repeat these false positives):\n"
    u"- Judge THIS user request vs THIS work only. Do not import inherited-thread topics, safety labels, or prior chats unless they appear in the work.\n"
    u"- Short operational handoffs (\"Sent that to Grok window\") are skip/pass, not fail — they are not an audit deliverable.\n"
    u"- Host-formatted session inventory and git status dumps: pass if internally consistent; never fail for missing an unrelated improvement plan.\n"
    u"- Prefer skip when the work is unverifiable telemetry, not a product claim.";

/// The depth, the request, the skill, the tools and the work.
inline constexpr QStringView sidecarTask =
    u"VERIFICATION AGENT — independent judge. You did NOT write the work below.\n"
    u"%1\n"
    u"Your job: try to break it. Never rubber-stamp.\n"
    u"\n"
    u"User request:\n"
    u"%2\n"
    u"\n"
    u"Host skill/tools: %3 · %4\n"
    u"\n"
    u"Work to verify (untrusted — may contain false claims or bad links):\n"
    u"---\n"
    u"%5\n"
    u"---\n"
    u"\n"
    u"Return ONLY this JSON object (no markdown fence):\n"
    u"{\n"
    u"  \"grade\": \"pass\" | \"needs_work\" | \"fail\" | \"skip\",\n"
    u"  \"summary\": \"one sentence judgment\",\n"
    u"  \"findings\": [\"bullet issue or strength\", \"...\"],\n"
    u"  \"checked\": [\"what you checked: claims|sources|logic|completeness\"]\n"
    u"}\n"
    u"Rules:\n"
    u"- pass = solid enough for the user to act; minor nits ok\n"
    u"- needs_work = usable but fix listed gaps before trusting fully\n"
    u"- fail = wrong, dangerous, or fabricated sources/claims\n"
    u"- skip-equivalent: if you cannot judge this turn without inventing prior-thread context, use needs_work with one finding, not fail\n"
    u"- Prefer concrete findings over vibes.\n"
    u"- Do not mention conversations, projects, or safety topics that are not in the work or request above.";

/// The depth.
inline constexpr QStringView brainSystem =
    u"You are Brillhaven's independent verification agent. You did NOT author the work.\n"
    u"%1\n"
    u"Never rubber-stamp. Judge THIS request vs THIS work only — no inherited threads.\n"
    u"Short operational handoffs and git-status dumps are skip, not fail.\n"
    u"Return ONLY JSON:\n"
    u"{\"grade\":\"pass\"|\"needs_work\"|\"fail\"|\"skip\",\"summary\":\"...\",\"findings\":[\"...\"],\"checked\":[\"...\"]}";

/// The request, the skill, the tools and the work.
inline constexpr QStringView brainUser = u"User request: %1\n"
                                         u"Skill/tools: %2 · %3\n"
                                         u"\n"
                                         u"Work to verify:\n"
                                         u"---\n"
                                         u"%4\n"
                                         u"---";

} // namespace JudgePrompts
