#include "Dictation/Input/SpokenBetween.h"

#include "Platform/Platform.h"

/// All paragraphs of that text, after an element that stands for none.
static QList<AccessibleElement> paragraphsAround(const AccessibleElement &paragraph)
{
    const Accessibility &accessibility = *Platform::current().accessibility;
    const auto boxes = accessibility.boxesAround(paragraph, Accessibility::Outermost::Taken);
    return QList{AccessibleElement()} + accessibility.children(boxes.value(0));
}

SpokenBetween SpokenBetween::at(const FocusedField &paragraph, const QString &text, TextRange selection)
{
    SpokenBetween place{paragraph, text.left(selection.location), text.mid(selection.location + selection.length)};
    if (text.isEmpty() && Platform::current().accessibility->isOfLibreOffice(paragraph.element)) {
        const auto paragraphs = paragraphsAround(paragraph.element);
        place.above = paragraphs.value(paragraphs.indexOf(paragraph.element) - 1);
    }
    return place;
}

FocusedField SpokenBetween::paragraphNow() const
{
    FocusedField now = paragraph;
    if (above) {
        const auto paragraphs = paragraphsAround(paragraph.element);
        now.element = paragraphs.value(paragraphs.indexOf(*above) + 1);
        return now;
    }
    // The first line of a page's editor becomes a part of it once there is a second, unless it is a mere break.
    constexpr QChar part = QChar::ObjectReplacementCharacter;
    const auto text = paragraph.text();
    const bool hasMoreLines = text && text->value.count(part) > after.count(part) && !before.contains(part);
    if (hasMoreLines && !text->value.startsWith(u'\n'))
        now.element = Platform::current().accessibility->children(paragraph.element).value(0);
    return now;
}

/// Editors of web pages and mails make another space of the one at the end once something follows.
static QString withPlainSpaces(QString text)
{
    return text.replace(QChar::Nbsp, u' ');
}

std::optional<qsizetype> SpokenBetween::locationIn(const QString &text) const
{
    constexpr qsizetype telling = 8; // a shorter line may stand anywhere
    const QString now = withPlainSpaces(text), former = withPlainSpaces(before);
    if (now.startsWith(former))
        return former.size();
    const QString line = former.section(u'\n', -1); // the user has typed on, and then gone up
    if (line.size() >= telling && now.count(line) == 1)
        return now.indexOf(line) + line.size();
    return now.endsWith(withPlainSpaces(after)) ? std::optional(now.size() - after.size()) : std::nullopt;
}
