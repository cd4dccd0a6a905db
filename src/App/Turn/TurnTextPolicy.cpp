/*
 * Two small lookups on text. One holds what was said against a fixed list of phrasings and tells
 * whether it asks about the hardware of this computer; the other turns a skill's id into the short
 * line shown while it works. Neither keeps any state beyond its constant table.
 */
#include "App/Turn/TurnTextPolicy.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

bool TurnTextPolicy::looksLikeHostHardwareQuery(const Utterance &said)
{
    // Static, so that the list is built at the first call and kept for the later ones.
    static const Phrase questions[] = {
        // "The specs" alone may be the project's.
        u"[{show-me}] [all] [the|my|this|our] {machine}['s] [hardware|system] specs [again]",
        u"[{show-me}] [all] (my|this) [hardware] specs [again]",
        u"[{show-me}] [all] [the] hardware specs [again]",
        u"[{show-me}] [all] [the|my|this] [{machine}['s]] [hardware|system] specs (of|for) (this|my) {machine} [again]",
        u"{show-me} (my|this) [{machine}['s]] (ram|memory|chip|cpu|processor|hardware)",
        u"what('s|s| is) my {machine}",
        u"[{show-me}] [the|my] host hardware",
        (u"how much (ram|memory) [do (i|we) have|have (i|we) got|is (there|installed)|(does|is in|has) (this|my) {machine} [have|got]]"
         " [here|in total|installed|(on|in) (this|my) {machine}]"),
        u"what chip",
        (u"(what|which) (chip|cpu|processor) (do i have|have i got|is (this|in here|in (this|my) {machine})"
         "|does (this|my) {machine} have|am i (on|using|running)) [(on|in) (this|my) {machine}]"),
        u"(what|which) {machine} (am i (on|using|running)|is this|do i have)",
        u"remember my (specs|hardware|{machine}['s] [specs])",
    };
    return bool(said.takenBy(questions));
}

QString TurnTextPolicy::skillStatus(const QString &skillId)
{
    static constexpr std::pair<QStringView, QStringView> statuses[] = {
        {u"travel", u"Building trip search…"}, {u"note", u"Writing note…"},
        {u"repo", u"Checking git…"},           {u"git", u"Checking git…"},
        {u"memory", u"Working memory…"},       {u"stt", u"Benchmarking STT…"}};
    // The word may stand anywhere in the id, and the first row that fits wins: an id with both
    // "travel" and "note" gets the trip line. An id that fits no row falls through to the general
    // line below.
    for (const auto &[word, status] : statuses) {
        if (skillId.contains(word))
            return status.toString();
    }
    return u"Working…"_s;
}
