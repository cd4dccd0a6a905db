/*
 * Supplies the texts of the tutorial's drills and judges whether the user's words fulfil the two
 * spoken ones. Both checks first reduce the text to lower-case words, so case and punctuation do
 * not count.
 */
#include "App/Onboarding/TutorialDrill.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;
using enum TutorialDrill;

// "Call Mom, Friday!" gives call, mom, friday. Combining marks count as part of a word, so an
// accent stored separately does not split it.
static QStringList wordsOf(const QString &text)
{
    static const Expression between(uR"([^\p{L}\p{M}\p{N}]+)"); // the ", " of "mom, friday"
    return text.toLower().split(between, Qt::SkipEmptyParts);
}

QString TutorialDrills::title(TutorialDrill drill, const QString &personaName)
{
    switch (drill) {
    case TypePaste: return u"Press to Type"_s;
    case TalkConfirm: return u"Talk to "_s + personaName;
    case Sessions: return u"Chat & Sessions"_s;
    case HoverMinimize: break;
    }
    return u"Hover the island"_s;
}

QString TutorialDrills::instruction(TutorialDrill drill, const QString &typeLabel, const QString &talkLabel)
{
    switch (drill) {
    case TypePaste: return u"Hold %1, say something, release. Text pastes into the focused field."_s.arg(typeLabel);
    case TalkConfirm:
        return u"Hold %1, speak, release. Check the recognized words before continuing to Chat and Sessions."_s.arg(
            talkLabel);
    case Sessions:
        return u"We’ll keep the island open. Hover it if it tucked away, then click Sessions (next to Chat). Recent "
               "Codex / Claude / Grok / Cursor agents populate automatically — click a card to focus that window."_s;
    case HoverMinimize: break;
    }
    return u"Hover the island until it expands, then move away — it minimizes."_s;
}

bool TutorialDrills::matchesTypePastePhrase(const QString &text)
{
    const QStringList heard = wordsOf(text);
    const QStringList wanted = typePastePhrase.toString().split(u' ');
    // Compared without spaces, since a recognizer may split words differently: "after noon" still
    // matches "afternoon".
    if (heard.join(QString()).contains(wanted.join(QString())))
        return true;

    // Otherwise the wanted words must come in order, with others allowed between them. In "remind
    // me to please call my mom on friday afternoon", `met` stays put at please, my and on, and
    // reaches 7 at the last word. Returning there keeps the index inside the list.
    qsizetype met = 0;
    for (const QString &word : heard) {
        if (word == wanted[met] && ++met == wanted.size())
            return true;
    }
    return false;
}

bool TutorialDrills::matchesTalkPhrase(const QString &text, const QString &personaName)
{
    // "Hey Ilvane, what's next?" becomes "hey ilvane what s next", which holds both the greeting
    // and "what".
    QString heard = wordsOf(text).join(u' ');
    const QString greeting = "hey "_L1 + wordsOf(personaName).join(u' ');
    if (greeting == "hey ilvane"_L1) // "Vessa" is the persona's former name, and recognizers hear "vessel"
        heard.replace("hey vessel"_L1, greeting).replace("hey vessa"_L1, greeting);
    return heard.contains(greeting) && heard.contains("what"_L1);
}
