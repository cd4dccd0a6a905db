#include "Desktop/Control/AlikeControls.h"

#include "Desktop/Page/PageText.h"
#include "Platform/Expression.h"

#include <QSet>

#include <algorithm>

using namespace Qt::StringLiterals;

constexpr qsizetype enoughToName = 160; ///< a mail's subject stands behind sender, address and date
constexpr qsizetype longestPage = 100'000;

namespace {

/// Its text changes while the user types.
bool isField(const AccessibleDetails &control)
{
    return control.isEditable || control.isSecure || control.role == "AXComboBox"_L1;
}

/// Collects what a box shows, from its beginning.
struct Words
{
    const Accessibility &accessibility;
    const QString &label;
    bool takesButtons = false; ///< whose names are the same in each row
    QString taken = {};
    int asked = 0;

    void add(const AccessibleElement &element, int depth = 0)
    {
        constexpr int mostParts = 20, deepest = 6, mostAsked = 300;
        if (taken.size() >= enoughToName || ++asked > mostAsked)
            return;
        const AccessibleDetails details = accessibility.details({element}).constFirst();
        if (isField(details) || (details.role == "AXButton"_L1 && !takesButtons))
            return;
        // The name of a table's cell is made of what lies in it, fields and buttons too.
        const bool isMadeOfParts = details.childCount > 0 && details.role == "AXCell"_L1;
        if (!details.title.isEmpty() && !isMadeOfParts)
            return add(details.title);
        if (const auto text = accessibility.text(element))
            add(text->value);
        for (const AccessibleElement &part :
             accessibility.someChildren(element, 0, depth == deepest ? 0 : std::min(details.childCount, mostParts)))
            add(part, depth + 1);
    }

    /// What stands at that height, in a form that has no box for each of its lines.
    void addLine(const AccessibleElement &box, double height, int depth = 0)
    {
        constexpr int mostParts = 200, deepest = 12;
        const int count = std::min(accessibility.details({box}).constFirst().childCount, mostParts);
        const QList<AccessibleElement> parts = accessibility.someChildren(box, 0, depth == deepest ? 0 : count);
        const QList<AccessibleDetails> details = accessibility.details(parts);
        for (qsizetype index = 0; index < parts.size(); ++index) {
            const AccessibleDetails &part = details[index];
            if (!part.isShowing || (part.frame && (part.frame->top() > height || part.frame->bottom() < height)))
                continue;
            if (part.childCount == 0 || part.role == "AXButton"_L1 || part.isEditable)
                add(parts[index]);
            else
                addLine(parts[index], height, depth + 1);
        }
    }

    void add(QString text)
    {
        static const Expression signs(uR"(^[^\p{L}\p{N}]+)");
        text = text.replace(QChar::ObjectReplacementCharacter, u' ').simplified();
        if (text.endsWith(label)) // the name of a row ends with those of its buttons
            text.chop(label.size());
        text = text.remove(signs).trimmed();
        if (!text.isEmpty() && !taken.contains(text))
            taken += taken.isEmpty() ? text : u' ' + text;
    }
};

/// The menu that an item lies in, which tells more than what stands beside it.
QString menuAmong(const QList<AccessibleDetails> &boxes)
{
    const auto menu = std::ranges::find_if(
        boxes, [](const AccessibleDetails &box) { return box.role == "AXMenu"_L1 && !box.title.isEmpty(); });
    return menu == boxes.end() ? QString() : menu->title;
}

} // namespace

QStringList AlikeControls::rowsOf(const Accessibility &accessibility, const QList<AccessibleElement> &alike,
                                  const QString &label)
{
    QList<QList<AccessibleElement>> around;
    for (const AccessibleElement &control : alike)
        around << accessibility.boxesAround(control, Accessibility::Outermost::Taken);
    const QList<AccessibleDetails> details = accessibility.details(alike);
    const AccessibleElement place = around.constFirst().value(around.constFirst().size() - 1);
    const bool isInPage =
        accessibility.details({place}).constFirst().role == "AXWebArea"_L1 && !isField(details.constFirst());
    QStringList rows;
    for (const QList<AccessibleElement> &boxes : std::as_const(around)) {
        const auto &frame = details[rows.size()].frame;
        const auto shared = std::ranges::find_if(boxes, [&around](const AccessibleElement &box) {
            return std::ranges::count_if(around, [&box](const auto &others) { return others.contains(box); }) > 1;
        });
        Words words{accessibility, label};
        if (details[rows.size()].role == "AXMenuItem"_L1)
            words.taken = menuAmong(accessibility.details(boxes));
        for (const bool takesButtons : {false, true}) {
            words.takesButtons = takesButtons;
            if (shared != boxes.begin() && words.taken.isEmpty())
                words.add(*std::prev(shared));
        }
        if (!isInPage && words.taken.isEmpty() && shared != boxes.end() && frame) {
            words.takesButtons = false;
            words.addLine(*shared, frame->center().y());
        }
        rows << words.taken.left(enoughToName).trimmed();
    }
    const bool isTold = !rows.contains(QString()) && QSet(rows.begin(), rows.end()).size() == rows.size();
    if (isInPage && !isTold)
        rows = PageText(accessibility, longestPage).between(alike, place);
    const QStringList texts = rows;
    for (qsizetype index = 0; index < rows.size(); ++index) { // the lines of a new invoice hold nothing but fields
        if (isField(details[index]) && (texts[index].isEmpty() || texts.count(texts[index]) > 1))
            rows[index] = u"row %1"_s.arg(index + 1);
    }
    return rows;
}

std::optional<qsizetype> AlikeControls::inFrontTab(const Accessibility &accessibility,
                                                   const QList<AccessibleElement> &alike)
{
    const auto isInFront = [](const AccessibleDetails &box) { return box.isSelected && box.role == "AXTab"_L1; };
    QList<qsizetype> found;
    for (qsizetype index = 0; index < alike.size(); ++index) {
        if (std::ranges::any_of(accessibility.details(accessibility.boxesAround(alike[index])), isInFront))
            found << index;
    }
    return found.size() == 1 ? std::optional(found.first()) : std::nullopt;
}
