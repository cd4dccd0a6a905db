/*
 * Turns the controls of a window into short text lines, and tells by fixed phrases whether a
 * message asks for an action there. `formatControls` gives the listing that goes into the evidence
 * for the model. `isSurfaceActionIntent` first asks `isEvidenceOnlyIntent`, whose phrases win when
 * a message holds both kinds.
 */
#include "Browser/Page/HudSurfaceActPolicy.h"

#include "Browser/Page/PageTexts.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

QString HudSurfaceActPolicy::Control::line() const
{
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
    // The first matching row wins, so the order counts: "search text field" becomes "search field"
    // because that row stands before "text field".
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
    for (const auto &row : rows) {
        if (Text::containsAny(lower, {row.mark, row.otherMark}))
            return row.compact.toString();
    }
    // "AX" is removed before the text is put in lower case, since the removal looks for capitals:
    // "AXSlider" becomes "slider".
    return QString(role).remove("AX"_L1).toLower();
}

bool HudSurfaceActPolicy::isEvidenceOnlyIntent(const QString &text)
{
    return Text::containsAny(text.toLower(), PageTexts::evidenceOnlyPhrases);
}

bool HudSurfaceActPolicy::isSurfaceActionIntent(const QString &text)
{
    const QString lower = text.trimmed().toLower();
    return !isEvidenceOnlyIntent(lower)
        && std::ranges::any_of(PageTexts::surfaceActionPhrases, [&lower](QStringView phrase) {
               // A phrase that begins with a space cannot be found at the very start of a message,
               // hence the second test with the trimmed phrase.
               return lower.contains(phrase) || lower.startsWith(phrase.trimmed());
           });
}

QString HudSurfaceActPolicy::formatControls(const QList<Control> &controls, qsizetype limit)
{
    QStringList lines;
    for (const Control &control : controls.mid(0, limit))
        lines << control.line();
    return lines.isEmpty() ? u"(no labeled fields or buttons harvested)"_s : lines.join(u'\n');
}
