#pragma once

#include "Dictation/Text/Tables/TextRule.h"

/// The tables of `ArticulateService`. Each runs in its order. A word goes or changes only where it can mean nothing else.
namespace ArticulateRules {

/// What is between blanks, without the marks around it; quoted words together.
inline const Expression word(
    uR"~((?<!\S)\.{1,2}(?=\s\w)|"[^"\n]+"|“[^”\n]+”|`[^`\n]+`|(?<![^\s("'“])[^\s("'“](?:\S*[^\s.,;:!?)"'”])?)~");
/// Names, paths, flags and commands stay as they were said: "main.cpp", "--force", "iPhone", "x86".
inline const Expression codeSign(
    uR"(^["“`-]|^\.\w|^\.{1,2}$|[/\\_@=~$#*+<>{}|&^%]|::|\w[.:]\w|\p{Ll}\p{Lu}|\p{L}\d|\d\p{L}|\w\(|\w-\w)");
/// "b-b-button"
inline const Expression stammer(
    uR"((?i)^(?!(?:re|de|co|un|in|pre|non)-)(?:[a-z]{1,3}-)*([a-z]{1,3})-(?=\1[a-z])[a-z]{3,}$)");

/// Words go only where they mean nothing. Elsewhere "actually" and "I mean" correct what was said, "right" is a direction,
/// "just" means "only", and "maybe", "kind of" and "basically" mean "not quite".
inline const TextRule hedges[] = {
    // "Okay, so, add a button", but not "Okay, and push it"
    {Expression(uR"((?i)^(?:(?:oh|so|well|okay|ok)\s*,\s*+)+(?!(?:and|but)\b))"), u""},
    {Expression(
         uR"((?i)(?<=^|[.!?]\s)(?:(?:oh|ah|hmm|so|look|you know|basically|honestly|literally)\s*,\s*|so (?:yeah|basically)\b,?\s*)+)"),
     u""},
    // "It hangs because, you know, the disk is full."
    {Expression(uR"((?i)\b(?:and|but|or|because|is|are|was|were)\K,\s*(?:you know|like|honestly)\s*,\s*)"), u" "},
    // "It works, you know."
    {Expression(uR"((?i),\s*(?:you know|honestly)\s*(?=[.!]|$))"), u""},
    // "I really want a list"
    {Expression(
         uR"((?i)\b(?:i|we)\s+\K(?:basically|honestly|really)\s+(?=(?:want|wanted|need|think|thought|hope|wonder)\b))"),
     u""},
};

inline const TextRule casualWords[] = {
    {Expression(uR"((?i)\bgonna\b)"), u"going to"},
    {Expression(uR"((?i)\bwanna\b)"), u"want to"},
    {Expression(uR"((?i)'ve\s+gotta\b)"), u" have to"},
    {Expression(uR"((?i)'s\s+gotta\b)"), u" has to"},
    {Expression(uR"((?i)\bgotta\b)"), u"need to"},
    {Expression(uR"((?i)\bkinda\b)"), u"kind of"},
    {Expression(uR"((?i)\bsorta\b)"), u"sort of"},
    {Expression(uR"((?i)\bcuz\b)"), u"because"},
    // "Wait, cause it fails": not the noun, nor the verb.
    {Expression(
         uR"((?i)\b(?:the|an?|root|this|that|my|your|his|her|its|our|their|any|some|no|one|each|every|another|which|what|whose|main|real|likely|can|could|may|might|will|would|to)\s+cause\b(*SKIP)(*FAIL))"
         uR"(|\bcause(?=\s+(?:i|we|you|they|he|she|it(?!\s+to\b)|there|that)(?:'\w+)?\s))"),
     u"because"},
    {Expression(uR"((?i)\byeah\b)"), u"yes"},
    {Expression(uR"((?i)\byep\b)"), u"yes"},
    {Expression(uR"((?i)\bnope\b)"), u"no"},
    {Expression(uR"((?i)\bidk\b)"), u"I don't know"},
    {Expression(uR"((?i)\btbh\b)"), u"to be honest"},
    {Expression(uR"((?i)\brepo\b)"), u"repository"},
    {Expression(uR"((?i)\bui\b)"), u"UI"},
    {Expression(uR"((?i)\bapi\b)"), u"API"},
    {Expression(uR"((?i)\bpr\b)"), u"pull request"},
    {Expression(uR"((?i)\bci\b)"), u"CI"},
};

inline const TextRule phrases[] = {
    {Expression(uR"((?i)(?<=^|[.!?]\s)(?:so )?the thing is(?:,| that)\s+)"), u""},
    {Expression(uR"((?i)\bin order to\b)"), u"to"},
    {Expression(uR"((?i)\bmake sure (?:that )?(?!(?:to|of)\b))"), u"ensure "},
    // "I feel like it is slow": not "I feel like dancing", nor "like the odd one out".
    {Expression(
         uR"((?i)\bi feel like(?=\s+(?:(?:i|we|you|he|she|they|there)(?:'\w+)?\s+\w|(?:it|this|that)(?:'s|\s+(?:is|was|has|had|does|should|could|would|might|will|must|needs|works)\b))))"),
     u"I think"},
    {Expression(uR"((?i)\bit needs to\b)"), u"it must"},
};

/// How a request begins, and what is left of it. Verbs are checked afterwards.
inline const TextRule openings[] = {
    {Expression(uR"((?i)^(?:so|well|okay|ok)\s+(?=(?:i|we|you|it|the|this|there|can|could|please|let's|what|if)\b))"),
     u""},
    {Expression(uR"((?i)^look\s+(?=(?:i|we)\b))"), u""},
    {Expression(uR"((?i)^i was wondering if (?:you|we) (?:could|can)\s+(?:please\s+)?)"), u"Please "},
    {Expression(uR"((?i)^it would be (?:cool|nice|great|awesome) if (?:we|you) could\s+)"), u"Please "},
    {Expression(uR"((?i)^(?:can|could|would) you please\s+)"), u"Please "},
    {Expression(uR"((?i)^i need you to\s+)"), u"Please "},
    {Expression(uR"((?i)^i'm looking to\s+)"), u"I want to "},
};

/// Between two requests in one sentence: "add a page, and then link it".
inline const Expression clauseSeparator(
    uR"((?i),?\s+and (?:then|also)\s+|\s*;\s*|,\s+and\s+(?=(?:please|we should|we need to|i want to|i need to)\b))");
/// "When the user logs in and then closes the window, …" is one thought.
inline const Expression condition(
    uR"((?i)^(?:if|when|whenever|after|before|because|since|while|once|unless|until|as|although)\b)");

inline const TextRule requestLeadIns[] = {
    {Expression(uR"((?i)^(?:(?:and|then|also|please)\s+)+)"), u""},
    {Expression(uR"((?i)^(?:i|we) (?:also )?(?:want|need|would like) to\s+)"), u""},
    {Expression(
         uR"((?i)^(?:i'd like to|we should(?: also)?|let's|to|(?:can|could|would) you(?: also)?(?: please)?)\s+)"),
     u""},
    {Expression(uR"((?i)^(?:also|please)\s+)"), u""},
};

/// "Adding a dark theme would be nice"
inline const Expression wish(uR"((?i)^(\w+ing)\b(.*?)\s+would be (?:nice|great|cool|good|awesome|helpful)(?=[.!]?$))");

struct Verb
{
    QStringView imperative;
    QStringView gerund;
};

inline constexpr Verb verbs[] = {
    {u"add", u"adding"},
    {u"build", u"building"},
    {u"change", u"changing"},
    {u"check", u"checking"},
    {u"clean", u"cleaning"},
    {u"close", u"closing"},
    {u"commit", u"committing"},
    {u"convert", u"converting"},
    {u"create", u"creating"},
    {u"delete", u"deleting"},
    {u"deploy", u"deploying"},
    {u"disable", u"disabling"},
    {u"document", u"documenting"},
    {u"enable", u"enabling"},
    {u"ensure", u"ensuring"},
    {u"explain", u"explaining"},
    {u"find", u"finding"},
    {u"fix", u"fixing"},
    {u"hide", u"hiding"},
    {u"implement", u"implementing"},
    {u"install", u"installing"},
    {u"keep", u"keeping"},
    {u"list", u"listing"},
    {u"log", u"logging"},
    {u"make", u"making"},
    {u"merge", u"merging"},
    {u"move", u"moving"},
    {u"open", u"opening"},
    {u"push", u"pushing"},
    {u"put", u"putting"},
    {u"refactor", u"refactoring"},
    {u"remove", u"removing"},
    {u"rename", u"renaming"},
    {u"replace", u"replacing"},
    {u"review", u"reviewing"},
    {u"run", u"running"},
    {u"send", u"sending"},
    {u"set", u"setting"},
    {u"ship", u"shipping"},
    {u"show", u"showing"},
    {u"start", u"starting"},
    {u"stop", u"stopping"},
    {u"support", u"supporting"},
    {u"test", u"testing"},
    {u"turn", u"turning"},
    {u"update", u"updating"},
    {u"use", u"using"},
    {u"write", u"writing"},
};

} // namespace ArticulateRules
