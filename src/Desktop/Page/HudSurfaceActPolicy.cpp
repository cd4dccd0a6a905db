/*
 * Sorts what the user says into orders to act on a page and questions about what it says, and
 * writes the page's controls as lines of text. The phrase lists hold the wording, and the two
 * functions that take an Utterance only combine them. PageHarvestPolicy fills the Control values
 * with the help of compactRole; formatControls then writes them out through Control::line.
 */
#include "Desktop/Page/HudSurfaceActPolicy.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

static const Phrase ordersToRead[] = {u"{read}"};
static const Phrase asksWhatItIs[] = {
    u"({whats} (this|on this page)|what does this say)",
    u"(what am i|what i'm) looking at",
};
// Words in !(…) keep a verb from counting when they follow it: "make sure" is no order to act.
static const Phrase asksToAct[] = {
    u"(make !(sure)|create|generate|compose|draft|produce|record|mix|press|tap|tick)",
    // Not "type errors: are there any left?"
    u"type !(check[s|er|ing]|error[s]|hint[s]|annotation[s]|system|safety|inference|definition[s])",
    u"(click|fill|select|submit) !(handler[s]|event[s]|listener[s]|function[s]|statement[s]|quer(y|ies))",
    u"write (me|a|an)",
    u"add (a|me|the)",
    u"start (a|the)",
    u"open (the|this|that) … (link|tab|menu|result|picture|image|post|article|section)",
    u"(scroll|go back|zoom (in|out))",
    u"(use (this|that)|try (it|this)|do (it|that|this)|play (this|a)|build me a)",
    u"(mach|erstelle|schreib|trag|füll|drück|klick|tippe|wähle)[e]",
};

QString HudSurfaceActPolicy::Control::line() const
{
    // Empty parts are skipped, so a field with only a label and a value gives "- text field · City
    // · value: Bonn".
    QStringList parts{role};
    if (!label.isEmpty())
        parts << label;
    if (!placeholder.isEmpty())
        parts << "placeholder: "_L1 + placeholder;
    if (!value.isEmpty())
        parts << "value: "_L1 + Text::clipped(value, 80);
    return "- "_L1 + parts.join(u" · ");
}

QString HudSurfaceActPolicy::compactRole(const QString &role)
{
    static constexpr struct
    {
        QStringView compact, mark, otherMark = {};
    } rows[] = {{u"text area", u"textarea", u"text area"},
                {u"search field", u"search"},
                {u"text field", u"textfield", u"text field"},
                {u"combo box", u"combo"},
                {u"button", u"button"},
                {u"link", u"link"},
                {u"checkbox", u"checkbox", u"check box"},
                {u"menu", u"popup", u"pop up"}};
    const QString lower = role.toLower();
    // The first row that fits wins, so the order of the rows matters.
    for (const auto &row : rows) {
        if (Text::containsAny(lower, {row.mark, row.otherMark}))
            return row.compact.toString();
    }
    // "AXSlider" becomes "slider". The prefix has to go before the lower-casing, since the removal
    // heeds case.
    return QString(role).remove("AX"_L1).toLower();
}

bool HudSurfaceActPolicy::isSurfaceActionIntent(const Utterance &said)
{
    // A question about the page, wherever it stands in the sentence, outweighs an order at its
    // start.
    return said.ordersAtStart(asksToAct) && !said.ordersAtStart(ordersToRead) && !said.mentions(asksWhatItIs);
}

bool HudSurfaceActPolicy::asksWhatPageSays(const Utterance &said)
{
    static const Phrase asksToReadIt[] = {u"(sum|{read}) this"};
    return said.mentions(asksWhatItIs) || said.mentions(asksToReadIt);
}

QString HudSurfaceActPolicy::formatControls(const QList<Control> &controls, qsizetype limit)
{
    QStringList lines;
    for (const Control &control : controls.mid(0, limit))
        lines << control.line();
    // A limit of 0 gives this sentence, too.
    return lines.isEmpty() ? u"(no labeled fields or buttons harvested)"_s : lines.join(u'\n');
}
