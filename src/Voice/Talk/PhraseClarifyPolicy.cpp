#include "Voice/Talk/PhraseClarifyPolicy.h"

#include "Language/Phrase.h"

using namespace Qt::StringLiterals;

std::optional<TurnAnswer> PhraseClarifyPolicy::question(const QString &heard)
{
    static const Phrase asAgent[] = {
        u"[please] (tell|ask) {misheard-grok} to {order}",
        u"[please] (open|launch|start|continue|resume) {misheard-grok} [cli|session]",
    };
    const auto match = Phrase::whole(asAgent, heard);
    if (!match)
        return std::nullopt;
    const QString heardAs = match.words("misheardgrok"_L1).toLower();
    const QString question = u"I heard “%1”. Did you mean Grok?"_s.arg(heardAs);
    return TurnAnswer{
        u"%1 The alias `%2=grok` under Settings → Voice → More voice options spares you this question."_s.arg(question,
                                                                                                              heardAs),
        question};
}
