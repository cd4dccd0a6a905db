#include "Desktop/Control/AlikeControls.h"

#include "Platform/Expression.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

enum class Take {
    Texts, ///< no buttons, which each row has, and nothing that the user may be typing
    All
};

/// Collects what boxes show, each from its beginning.
class Words
{
public:
    Words(const Accessibility &accessibility, const QString &label, Take take,
          qsizetype most = AlikeControls::enoughToName)
        : m_accessibility(accessibility), m_label(label), m_take(take), m_most(most)
    {
    }

    void add(const AccessibleElement &element, int depth = 0)
    {
        constexpr int mostParts = 20, deepest = 6, mostAsked = 300;
        if (isFull() || ++m_asked > mostAsked)
            return;
        const AccessibleDetails details = m_accessibility.details({element}).constFirst();
        if (m_take == Take::Texts && (details.isEditable || details.role == "AXButton"_L1))
            return;
        if (!details.title.isEmpty() || details.isSecure)
            return add(details.title);
        const auto text = m_accessibility.text(element);
        if (text)
            add(text->value);
        if (depth == deepest)
            return;
        for (const AccessibleElement &part :
             m_accessibility.someChildren(element, 0, std::min(details.childCount, mostParts)))
            add(part, depth + 1);
    }

    /// What browsers keep in the box itself: of "Bob: contract [Delete]", only the button is a part.
    void addOwn(const AccessibleElement &box)
    {
        const auto text =
            m_accessibility.details({box}).constFirst().isEditable ? std::nullopt : m_accessibility.text(box);
        if (text)
            add(text->value);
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

    bool isFull() const { return m_words.size() >= m_most; }
    QString taken() const { return m_words.left(m_most).trimmed(); }

private:
    const Accessibility &m_accessibility;
    const QString m_label;
    const Take m_take;
    const qsizetype m_most;
    QString m_words;
    int m_asked = 0;
};

/// One of them in the innermost box that holds others too.
struct Place
{
    AccessibleElement own; ///< the outermost box that is its alone, or the control
    QList<AccessibleElement> parts; ///< of the shared box
    QList<QRectF> frames;
    qsizetype index = -1; ///< of its own among them

    bool has(qsizetype part) const { return index >= 0 && part >= 0 && part < parts.size(); }
    bool isOnLine(qsizetype part) const
    {
        const double middle = frames[part].center().y();
        return middle >= frames[index].top() && middle <= frames[index].bottom();
    }
    /// To the next line in that direction.
    std::optional<double> gap(int step) const
    {
        qsizetype part = index + step;
        while (has(part) && isOnLine(part))
            part += step;
        if (!has(part))
            return {};
        return std::max(frames[part].top() - frames[index].bottom(), frames[index].top() - frames[part].bottom());
    }
};

QList<AccessibleElement> partsOf(const Accessibility &accessibility, const AccessibleElement &box)
{
    constexpr int most = 200;
    return accessibility.someChildren(box, 0, std::min(accessibility.details({box}).constFirst().childCount, most));
}

/// Browsers leave out the boxes that make a card or a row, so that its texts stand in one long list with its button.
class Places
{
public:
    Places(const Accessibility &accessibility, const QList<AccessibleElement> &alike, const QString &label)
        : m_accessibility(accessibility), m_label(label)
    {
        QList<QList<AccessibleElement>> around;
        for (const AccessibleElement &control : alike)
            around << accessibility.boxesAround(control, Accessibility::Outermost::Taken);
        for (qsizetype index = 0; index < alike.size(); ++index) {
            const auto shared = std::ranges::find_if(around[index], [&around](const AccessibleElement &box) {
                return std::ranges::count_if(around, [&box](const auto &boxes) { return boxes.contains(box); }) > 1;
            });
            Place place{shared == around[index].begin() ? alike[index] : *std::prev(shared)};
            if (shared != around[index].end())
                place.parts = partsOf(accessibility, *shared);
            for (const AccessibleDetails &part : accessibility.details(place.parts))
                place.frames << part.frame.value_or(QRectF());
            place.index = place.parts.indexOf(place.own);
            m_isBox << (place.own != alike[index]);
            m_places << place;
        }
    }

    QStringList inBoxes(Take take) const
    {
        QStringList all;
        for (qsizetype index = 0; index < m_places.size(); ++index) {
            Words words(m_accessibility, m_label, take);
            if (m_isBox[index])
                words.add(m_places[index].own);
            all << words.taken();
        }
        return all;
    }

    /// As in a grid without rows.
    QStringList onLines() const
    {
        return all([](const Place &place, Words &words) {
            for (qsizetype part = 0; place.has(part); ++part) {
                if (part != place.index && place.isOnLine(part))
                    words.add(place.parts[part]);
            }
        });
    }

    /// From one of them to the next, above or below it: on the side where the texts are nearer.
    QStringList between() const
    {
        constexpr int farthest = 4;
        double above = 0, below = 0;
        for (const Place &place : m_places) {
            if (const auto up = place.gap(-1), down = place.gap(1); up && down) {
                above += *up;
                below += *down;
            }
        }
        const int step = below < above ? 1 : -1;
        return all([this, step](const Place &place, Words &words) {
            const auto isOther = [&](qsizetype part) {
                return std::ranges::find(m_places, place.parts[part], &Place::own) != m_places.end();
            };
            qsizetype end = place.index + step;
            while (place.has(end) && !isOther(end) && std::abs(end - place.index) < farthest)
                end += step;
            for (qsizetype part = std::min(end, place.index) + 1; part < std::max(end, place.index); ++part)
                words.add(place.parts[part]);
        });
    }

private:
    QStringList all(const std::function<void(const Place &, Words &)> &collect) const
    {
        QStringList all;
        for (const Place &place : m_places) {
            Words words(m_accessibility, m_label, Take::Texts);
            collect(place, words);
            all << words.taken();
        }
        return all;
    }

    const Accessibility &m_accessibility;
    const QString m_label;
    QList<Place> m_places;
    QList<bool> m_isBox;
};

qsizetype countDifferent(QStringList words)
{
    words.removeAll(QString());
    words.removeDuplicates();
    return words.size();
}

} // namespace

QStringList AlikeControls::wordsBeside(const Accessibility &accessibility, const QList<AccessibleElement> &alike,
                                       const QString &label)
{
    if (alike.size() == 1)
        return {wordsNear(accessibility, alike.first())};
    const Places places(accessibility, alike, label);
    const std::function<QStringList()> ways[] = {[&] { return places.inBoxes(Take::Texts); },
                                                 [&] { return places.onLines(); }, [&] { return places.between(); },
                                                 [&] { return places.inBoxes(Take::All); }};
    QStringList best(alike.size());
    for (const auto &way : ways) {
        const QStringList words = way();
        if (!words.contains(QString()) && countDifferent(words) > countDifferent(best))
            best = words;
        if (countDifferent(best) == alike.size())
            break;
    }
    return best;
}

QString AlikeControls::wordsNear(const Accessibility &accessibility, AccessibleElement control, qsizetype most,
                                 qsizetype farthest)
{
    for (const AccessibleElement &box : accessibility.boxesAround(control, Accessibility::Outermost::Taken)) {
        const QList<AccessibleElement> parts = partsOf(accessibility, box);
        const qsizetype place = parts.indexOf(control);
        Words words(accessibility, {}, Take::Texts, most);
        words.addOwn(box);
        for (qsizetype part = std::max<qsizetype>(place - farthest, 0);
             place >= 0 && part < parts.size() && part <= place + farthest; ++part) {
            if (part != place)
                words.add(parts[part]);
        }
        if (const QString taken = words.taken(); !taken.isEmpty())
            return taken;
        control = box;
    }
    return {};
}
