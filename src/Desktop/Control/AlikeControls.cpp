#include "Desktop/Control/AlikeControls.h"

#include "Platform/Expression.h"

#include <algorithm>

using namespace Qt::StringLiterals;

constexpr qsizetype enough = 80;

namespace {

/// Collects what a box shows, from its beginning.
class Words
{
public:
    Words(const Accessibility &accessibility, const QString &label) : m_accessibility(accessibility), m_label(label) {}

    void add(const AccessibleElement &element, int depth = 0)
    {
        const AccessibleDetails details = m_accessibility.details({element}).constFirst();
        if (!details.title.isEmpty() || details.isSecure)
            return add(details.title);
        const auto text = m_accessibility.text(element);
        if (text)
            add(text->value);
        constexpr int mostParts = 20, deepest = 6;
        if (depth == deepest)
            return;
        for (const AccessibleElement &part :
             m_accessibility.someChildren(element, 0, std::min(details.childCount, mostParts))) {
            if (m_words.size() >= enough)
                return;
            add(part, depth + 1);
        }
    }

    void add(QString text)
    {
        static const Expression signs(uR"(^[^\p{L}\p{N}]+)");
        text = text.replace(QChar::ObjectReplacementCharacter, u' ').simplified();
        if (text.endsWith(m_label)) // a row's name has those of its buttons
            text.chop(m_label.size());
        text = text.remove(signs).trimmed();
        if (!text.isEmpty() && !m_words.contains(text))
            m_words += m_words.isEmpty() ? text : u' ' + text;
    }

    QString taken() const { return m_words.left(enough).trimmed(); }

private:
    const Accessibility &m_accessibility;
    const QString m_label;
    QString m_words;
};

} // namespace

/// In a grid without rows.
static QString wordsOnLine(const Accessibility &accessibility, const AccessibleElement &grid,
                           const AccessibleElement &control, const QString &label)
{
    constexpr int mostCells = 200;
    const auto frame = accessibility.details({control}).constFirst().frame;
    const int count = std::min(accessibility.details({grid}).constFirst().childCount, mostCells);
    Words words(accessibility, label);
    for (const AccessibleDetails &cell : accessibility.details(accessibility.someChildren(grid, 0, count))) {
        const double middle = cell.frame ? cell.frame->center().y() : -1;
        if (frame && cell.frame && middle >= frame->top() && middle <= frame->bottom())
            words.add(cell.title.isEmpty() ? cell.value : cell.title);
    }
    return words.taken();
}

QStringList AlikeControls::wordsBeside(const Accessibility &accessibility, const QList<AccessibleElement> &alike,
                                       const QString &label)
{
    QList<QList<AccessibleElement>> around;
    for (const AccessibleElement &control : alike)
        around << accessibility.boxesAround(control);
    const auto isShared = [&around](const AccessibleElement &box) {
        return std::ranges::count_if(around, [&box](const auto &boxes) { return boxes.contains(box); }) > 1;
    };
    const auto wordsIn = [&](const AccessibleElement &box) {
        Words words(accessibility, label);
        words.add(box);
        return words.taken();
    };

    QStringList all;
    for (qsizetype index = 0; index < alike.size(); ++index) {
        const QList<AccessibleElement> &boxes = around[index];
        const auto shared = std::ranges::find_if(boxes, isShared);
        QString words;
        if (alike.size() == 1) { // nothing tells where its row ends
            for (auto box = boxes.begin(); box != boxes.end() && words.isEmpty(); ++box)
                words = wordsIn(*box);
        } else if (shared != boxes.begin()) {
            words = wordsIn(*std::prev(shared));
        } else if (shared != boxes.end()) {
            words = wordsOnLine(accessibility, *shared, alike[index], label);
        }
        all << words;
    }
    return all;
}
