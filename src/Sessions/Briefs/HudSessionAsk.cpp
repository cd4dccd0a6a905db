/*
 * Tells by patterns of phrases whether the user asks what the project is.
 */
#include "Sessions/Briefs/HudSessionAsk.h"

#include "Language/Utterance.h"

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
    // Words about progress rule it out, whatever else matches. "What is this" alone is too vague
    // and also needs a subject such as "app" or "repo".
    return !said.mentions(asksForProgress)
        && (said.mentions(asksAboutProject) || (said.mentions(asksWhatThisIs) && said.mentions(subjects))
            || said.takenBy(about));
}
