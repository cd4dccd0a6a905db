#include "Voice/Talk/PhraseClarifyPolicy.h"

#include "Language/Phrase.h"

using namespace Qt::StringLiterals;

std::optional<QString> PhraseClarifyPolicy::question(const QString &heard)
{
    static const Phrase asAgent[] = {
        u"[please] (tell|ask) {misheard-grok} to {order}",
        u"[please] (open|launch|start|continue|resume) {misheard-grok} [cli|session]",
    };
    const auto match = Phrase::whole(asAgent, heard);
    if (!match)
        return std::nullopt;
    return u"SPEAK: I heard “%1”. Did you mean Grok?\nCHAT:\nI heard “%1”. Did you mean Grok? The alias `%1=grok` "
           u"under Settings → Voice → More voice options spares you this question."_s.arg(
               match.words("misheardgrok"_L1).toLower());
}
