#include "Sessions/Briefs/HudSessionAsk.h"

#include "Language/Utterance.h"

std::optional<QString> HudSessionGrounding::extractUserAsk(const QString &underlayPayload)
{
    constexpr QStringView marker = u"\nUser: ";
    const qsizetype at = underlayPayload.lastIndexOf(marker);
    const QString ask = at < 0 ? QString() : underlayPayload.sliced(at + marker.size()).trimmed();
    return ask.isEmpty() ? std::nullopt : std::optional(ask);
}

const Phrase asksForProgress[] = {u"(working on|progress|status|this week|last turn)"};
const Phrase asksAboutProject[] = {
    u"({whats} (this project|the project|brillhaven)|what does this project|project about)",
};
const Phrase asksWhatThisIs[] = {u"{whats} this"};
const Phrase subjects[] = {u"(about|app|product|repo)"};
const Phrase about[] = {u"about {what:10}"};

bool HudSessionGrounding::looksLikeProjectAboutAsk(const QString &text)
{
    const Utterance said(text);
    return !said.mentions(asksForProgress)
        && (said.mentions(asksAboutProject) || (said.mentions(asksWhatThisIs) && said.mentions(subjects))
            || said.takenBy(about));
}
