/*
 * Matches an utterance against two order forms and asks back if the agent's name in it is a known
 * mishearing of Grok.
 */
#include "Voice/Talk/PhraseClarifyPolicy.h"

#include "Language/Phrase.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

std::optional<TurnAnswer> PhraseClarifyPolicy::question(const QString &heard)
{
    static const Phrase asAgent[] = {
        u"[please] (tell|ask) {name-word} to {order}",
        u"[please] (open|launch|start|continue|resume) {name-word} [cli|session]",
    };
    const auto match = Phrase::whole(asAgent, heard);
    const QString heardAs = match.words("nameword"_L1).toLower();
    // Any other name gives no question, and the turn goes on as usual.
    if (!Text::isAmong(heardAs, {u"rock", u"crock", u"croc", u"grog"}))
        return std::nullopt;
    const QString question = u"I heard “%1”. Did you mean Grok?"_s.arg(heardAs);
    return TurnAnswer{
        u"%1 The alias `%2=grok` under Settings → Voice → More voice options spares you this question."_s.arg(question,
                                                                                                              heardAs),
        question};
}
