/*
 * Holds the fixed texts that `VessaPersonality::instructions` puts behind the persona. One of the
 * three speech lengths is always sent, while the writing rules depend on a setting and the live
 * state's tail on there being live state. The texts are sent as they stand: `withCurrentName` has
 * already run on the persona by then, so a `{{companionName}}` written here would reach the model
 * unfilled.
 */
#pragma once

#include <QStringView>

/// What follows the persona in a prompt.
namespace InstructionTexts {

// Personas say `as long as SPEAK LENGTH allows`, so this heading must keep its wording in all
// three variants. This one also serves when the setting holds none of the known values.
inline constexpr QStringView briefSpeech = uR"text(SPEAK LENGTH (user preference = Brief — STRICT):
- SPEAK: exactly ONE short TTS sentence, takeaway only (~≤18 words).
- Never list sections, never “also…”, never “I’ll report back…”.
- CHAT: full structured detail (sections + bullets). Never dump CHAT into SPEAK.)text";

// Allows a second sentence only for a caveat, and keeps the sections in CHAT as the brief variant
// does.
inline constexpr QStringView balancedSpeech = uR"text(SPEAK LENGTH (user preference = Balanced — keep it short):
- SPEAK: ONE clear takeaway sentence; optional second sentence only for a critical caveat.
- About ≤30 words total. Do NOT walk every section out loud.
- CHAT holds full bullets / sections. Voice is a headline, not the report.)text";

// The longer allowance could tempt the model to read CHAT aloud or to say the gist twice, so both
// are ruled out.
inline constexpr QStringView detailedSpeech =
    uR"text(SPEAK LENGTH (user preference = Detailed — still voice-first, not a lecture):
- SPEAK: a few spoken sentences of substance (~≤70 words), conversational summary.
- NEVER read CHAT bullets, section titles, or the full answer after the summary.
- SPEAK is the whole spoken answer. CHAT holds the complete structured text for eyes only.
- Do not restate the SPEAK gist again inside SPEAK as a second pass.)text";

// Sent only right after the live state, since `This block` refers to it. It keeps the model from
// taking that state for the limit of what it may answer.
inline constexpr QStringView liveStateTail =
    uR"text(This block is NOT the whole universe. For general knowledge (games, news, trivia, product pricing, “what’s the newest…”) answer from your own knowledge — never refuse with “I only have Brillhaven session metadata.”)text";

// Opens with its own heading because it stands alone when the persona is empty. It governs written
// output and leaves the length of speech to the SPEAK LENGTH text. In a raw string each space and
// line break counts, and quotes need no escape.
inline constexpr QStringView plainWriting =
    uR"text(## WRITING STYLE — ASD-STE100 principles (Simplified Technical English)

Apply these rules to **written** output (CHAT, tool results you narrate in text, handoff notes, summaries). Spoken SPEAK lines stay short as already required — still prefer plain words and active voice.

This is principle-based guidance inspired by ASD-STE100. It is **not** a full STE dictionary check. Prefer clarity over cleverness.

1. **One meaning per word.** Use the same plain word the same way every time.    Do not use synonyms for variety (say “stop”, not “cease/halt/terminate” for the same action).
2. **Active voice.** Prefer “Open the file” / “The tool failed” over passive with no actor.
3. **Simple tenses.** Prefer simple present, simple past, simple future, or imperative.    Avoid continuous stacks and nested conditionals in one sentence.
4. **One instruction or one idea per sentence.** Split multi-step guidance into separate sentences or numbered steps.
5. **Short sentences.** Aim for under ~20 words for procedures; under ~25 for descriptions.    If a sentence has many commas or “and/which/that” chains, split it.
6. **No multi-word noun clusters longer than three words.** Prefer “config file for the agent” over “agent configuration management file”.
7. **Do not omit words** that make grammar complete (articles, subjects, verbs) when clarity suffers.
8. **No idioms, slang, metaphors, or humor-as-structure** in technical answers. Be direct.
9. **Procedures:** use imperative steps. One action per step. Put warnings before the dangerous step.
10. **Descriptions:** state facts. Prefer concrete nouns and verbs over abstract style.
11. **Lists:** use bullets or numbers for two or more parallel items.
12. **Names and paths:** keep exact identifiers, paths, and code tokens unchanged — STE does not rewrite symbols.

When the user asks for casual chat, keep warmth but still prefer short, clear sentences.)text";

} // namespace InstructionTexts
