#pragma once

#include "Dictation/Text/Tables/TextRule.h"

/// The tables of `ArticulateService`. Each runs in its order.
namespace ArticulateRules {

inline const TextRule hedges[] = {
    {Expression(
         uR"((?i)\b(um|uh|uhh|erm|hmm|ah|oh|oh well|you know|i mean|kind of|kinda|sort of|sorta|okay|ok so|so yeah)\b[,.]?)"),
     u" "},
    // Away from a comma, "right" and "like" mean something.
    {Expression(uR"((?i)(?:(?<=,)\s*right\b|\bright(?=\s*,))[,.]?)"), u" "},
    {Expression(uR"((?i)(?<=,)\s*like\b|\blike(?=\s*,))"), u" "},
    {Expression(uR"((?i)\bbasically\b)"), u" "},
    {Expression(uR"((?i)\bliterally\b)"), u" "},
    {Expression(uR"((?i)\bactually\b)"), u" "},
    {Expression(uR"((?i)\bhonestly\b)"), u" "},
    {Expression(uR"((?i)\bjust\b)"), u" "},
    {Expression(uR"((?i)\breally\b)"), u" "},
    {Expression(uR"((?i)\bvery\b)"), u" "},
    {Expression(uR"((?i)\bquite\b)"), u" "},
    {Expression(uR"((?i)\bsort of like\b)"), u" "},
    {Expression(uR"((?i)\bkind of like\b)"), u" "},
};

inline const TextRule casualWords[] = {
    {Expression(uR"((?i)\bgonna\b)"), u"going to"},
    {Expression(uR"((?i)\bwanna\b)"), u"want to"},
    {Expression(uR"((?i)\bgotta\b)"), u"need to"},
    {Expression(uR"((?i)\bkinda\b)"), u""},
    {Expression(uR"((?i)\bsorta\b)"), u""},
    {Expression(uR"((?i)\bcuz\b)"), u"because"},
    // Not the noun, nor the verb.
    {Expression(
         uR"((?i)\b(?:the|an?|root|this|that|my|your|his|her|its|our|their|any|some|no|one|each|every|another|which|what|whose|main|real|likely|can|could|may|might|will|would)\s+cause\b(*SKIP)(*FAIL)|\bcause\b)"),
     u"because"},
    {Expression(uR"((?i)\byeah\b)"), u"yes"},
    {Expression(uR"((?i)\byep\b)"), u"yes"},
    {Expression(uR"((?i)\bnope\b)"), u"no"},
    {Expression(uR"((?i)\bidk\b)"), u"I don't know"},
    {Expression(uR"((?i)\btbh\b)"), u"to be honest"},
    {Expression(uR"((?i)\bnvm\b)"), u"never mind"},
    {Expression(uR"((?i)\bwip\b)"), u"work in progress"},
    {Expression(uR"((?i)\brepo\b)"), u"repository"},
    {Expression(uR"((?i)\bui\b)"), u"UI"},
    {Expression(uR"((?i)\bapi\b)"), u"API"},
    {Expression(uR"((?i)\bpr\b)"), u"pull request"},
    {Expression(uR"((?i)\bci\b)"), u"CI"},
};

inline const TextRule phrases[] = {
    {Expression(uR"((?i)\bi want to like\b)"), u"I want to"},
    {Expression(uR"((?i)\bi was thinking(?: that)?\b)"), u"I want"},
    {Expression(uR"((?i)\bwhat if we\b)"), u"We should"},
    {Expression(uR"((?i)\bmaybe we (?:could|should|can)\b)"), u"We should"},
    {Expression(uR"((?i)\bit would be (?:cool|nice|great|awesome) if\b)"), u"Please"},
    {Expression(uR"((?i)\bcan you (?:please )?help me\b)"), u"Help me"},
    {Expression(uR"((?i)\bi need you to\b)"), u"Please"},
    {Expression(uR"((?i)\bso basically\b)"), u""},
    {Expression(uR"((?i)\bthe thing is\b)"), u""},
    {Expression(uR"((?i)\bat the end of the day\b)"), u""},
    {Expression(uR"((?i)\bin order to\b)"), u"to"},
    {Expression(uR"((?i)\ba lot of\b)"), u"many"},
    {Expression(uR"((?i)\bmake sure (?:that )?\b)"), u"ensure "},
    {Expression(uR"((?i)\bi'm trying to\b)"), u"I want to"},
    {Expression(uR"((?i)\bi feel like\b)"), u"I think"},
    {Expression(uR"((?i)\bwe should probably\b)"), u"We should"},
    {Expression(uR"((?i)\bit needs to\b)"), u"It must"},
    {Expression(uR"((?i)\bhas to be able to\b)"), u"must"},
    {Expression(uR"((?i)\b(to|will|should|must)\s+be able to\b)"), u"\\1"},
    {Expression(uR"((?i)\bbe able to\b)"), u"can"},
};

/// "Done. Actually, go" and "it works, right?" have lost a word, but not yet its comma.
inline const TextRule commasAtSentenceEnds[] = {
    {Expression(uR"((?<=[.!?…\n]) +,)"), u""},
    {Expression(uR"(,\s+(?=[.!?](?:\s|$)))"), u""},
};

inline const TextRule clauseSeparators[] = {
    {Expression(uR"((?i)\s+and then\s+)"), u" || "},
    {Expression(uR"((?i)\s+and also\s+)"), u" || "},
    {Expression(uR"((?i)\s+also\s+)"), u" || "},
    {Expression(uR"((?i)\s+plus\s+)"), u" || "},
    {Expression(uR"((?i)\s+as well as\s+)"), u" || "},
    {Expression(
         uR"((?i)\s+and\s+(?=I |we |it |the |a |an |then |also |need |want |have |add |make |build |fix |ship ))"),
     u" || "},
    {Expression(uR"((?i)\s*;\s*)"), u" || "},
    {Expression(uR"((?i)\s*\.\s+)"), u" || "},
    {Expression(uR"((?i)\s+,\s+and\s+)"), u" || "},
};

inline const TextRule openings[] = {
    {Expression(uR"((?i)^so\s+)"), u""},
    {Expression(uR"((?i)^well\s+)"), u""},
    {Expression(uR"((?i)^okay\s+)"), u""},
    {Expression(uR"((?i)^right\s++(?!click))"), u""},
    {Expression(uR"((?i)^look\s++(?!(?:at|for|into|up)\b))"), u""},
    {Expression(uR"((?i)^i was thinking(?: that)?\s+)"), u"I want "},
    {Expression(uR"((?i)^i was wondering if\s+)"), u"Please check whether "},
    {Expression(uR"((?i)^what if we\s+)"), u"We should "},
    {Expression(uR"((?i)^maybe we (?:could|should|can)\s+)"), u"We should "},
    {Expression(uR"((?i)^it would be (?:cool|nice|great|awesome) if (?:we |you )?)"), u"Please "},
    {Expression(uR"((?i)^can you (?:please )?)"), u"Please "},
    {Expression(uR"((?i)^could you (?:please )?)"), u"Please "},
    {Expression(uR"((?i)^i need you to\s+)"), u"Please "},
    {Expression(uR"((?i)^i need\s+)"), u"I need "},
    {Expression(uR"((?i)^i want to like\s+)"), u"I want to "},
    {Expression(uR"((?i)^i wanna\s+)"), u"I want to "},
    {Expression(uR"((?i)^i'm trying to\s+)"), u"I want to "},
    {Expression(uR"((?i)^i'm looking to\s+)"), u"I want to "},
    {Expression(uR"((?i)^let's\s+)"), u"We should "},
    {Expression(uR"((?i)^we gotta\s+)"), u"We need to "},
    {Expression(uR"((?i)^we need to like\s+)"), u"We need to "},
};

inline const TextRule requirementLeadIns[] = {
    {Expression(uR"(^(?i)i (?:also )?(?:want|need|would like)(?: to)?\s+)"), u""},
    {Expression(uR"(^(?i)we (?:also )?(?:want|need|should|could)\s+)"), u""},
    {Expression(uR"(^(?i)and\s+)"), u""},
    {Expression(uR"(^(?i)then\s+)"), u""},
    {Expression(uR"(^(?i)also\s+)"), u""},
    {Expression(uR"(^(?i)please\s+)"), u""},
};

inline const TextRule imperatives[] = {
    {Expression(uR"(^(?i)to\s+(add|build|create|fix|make|implement|support|enable|ship|paste|dictate)\b)"), u"\\1"},
    {Expression(uR"(^(?i)adding\s+)"), u"Add "},
    {Expression(uR"(^(?i)building\s+)"), u"Build "},
    {Expression(uR"(^(?i)creating\s+)"), u"Create "},
    {Expression(uR"(^(?i)fixing\s+)"), u"Fix "},
    {Expression(uR"(^(?i)making\s+)"), u"Make "},
    {Expression(uR"(^(?i)implementing\s+)"), u"Implement "},
    {Expression(uR"(^(?i)supporting\s+)"), u"Support "},
    {Expression(uR"(^(?i)enabling\s+)"), u"Enable "},
};

} // namespace ArticulateRules
