#include "Platform/Linux/AtSpi/AtSpiAccessibility.h"

#include "Platform/Expression.h"
#include "Platform/Linux/AtSpi/AtSpiCall.h"
#include "Platform/Linux/BusQuestion.h"

#include <algorithm>
#include <array>

using namespace Qt::StringLiterals;

namespace {

bool isOfQt(const QDBusConnection &bus, const AccessibleElement &element)
{
    return AtSpiCall::toolkit(bus, element).value().toString() == "Qt"_L1;
}

/// Qt counts places and lengths in UTF-16, LibreOffice only places. All others count places in code points, and a text to
/// insert in bytes.
class Counting
{
public:
    Counting(const QDBusConnection &bus, const AccessibleElement &element)
        : m_isQt(isOfQt(bus, element)),
          m_isUtf16(m_isQt
                    || AtSpiCall::property(bus, AtSpiCall::rootOf(element), "Accessible.Name")
                           .value()
                           .toString()
                           .startsWith("soffice"_L1))
    {
    }

    int offset(QStringView text, qsizetype location) const
    {
        return int(m_isUtf16 ? location : text.left(location).toUcs4().size());
    }
    qsizetype location(QStringView text, int offset) const
    {
        qsizetype location = 0;
        for (; offset > 0 && location < text.size(); --offset)
            location += !m_isUtf16 && text[location].isHighSurrogate() ? 2 : 1;
        return std::min(location, text.size());
    }
    int length(const QString &text) const { return int(m_isQt ? text.size() : text.toUtf8().size()); }

private:
    const bool m_isQt;
    const bool m_isUtf16; ///< an emoji counts as two places
};

} // namespace

std::optional<AccessibleText> AtSpiAccessibility::text(const AccessibleElement &element) const
{
    const QDBusConnection line = bus();
    if (!ask(element, u"Accessible"_s, u"GetInterfaces"_s).toStringList().contains("org.a11y.atspi.Text"_L1))
        return {};
    AtSpiCall content = AtSpiCall::method(line, element, "Text.GetText", {0, -1});
    const AtSpiCall length = AtSpiCall::property(line, element, "Text.CharacterCount");
    const AtSpiCall selection = AtSpiCall::method(line, element, "Text.GetSelection", {0});
    const AtSpiCall caret = AtSpiCall::property(line, element, "Text.CaretOffset");
    const Counting counting(line, element);
    // In a field of GTK 4, -1 means the text's beginning, not its end.
    if (const int count = length.value().toInt(); count > 0 && content.value().toString().isEmpty())
        content = AtSpiCall::method(line, element, "Text.GetText", {0, count});
    if (!content.value().isValid())
        return {};

    AccessibleText found{content.value().toString()};
    const int one = selection.value(0).toInt(), other = selection.value(1).toInt();
    if (one != other && one >= 0 && other >= 0) {
        const qsizetype start = counting.location(found.value, std::min(one, other));
        found.selection = {start, counting.location(found.value, std::max(one, other)) - start};
    } else if (caret.value().isValid() && caret.value().toInt() >= 0) {
        found.selection = {counting.location(found.value, caret.value().toInt()), 0};
    }
    return found;
}

std::optional<double> AtSpiAccessibility::highestValue(const AccessibleElement &element) const
{
    const QVariant highest = AtSpiCall::property(bus(), element, "Value.MaximumValue").value();
    return highest.isValid() ? std::optional(highest.toDouble()) : std::nullopt;
}

static std::optional<AccessibleElement> caretWithin(const QDBusConnection &bus, const AccessibleElement &parent,
                                                    int depth)
{
    constexpr qsizetype mostParagraphs = 300;
    constexpr int deepestQuotation = 8;
    QList<std::tuple<AccessibleElement, AtSpiCall, AtSpiCall>> asked;
    for (const AccessibleElement &child : AtSpiCall::method(bus, parent, "Accessible.GetChildren").elements()) {
        if (asked.size() < mostParagraphs)
            asked.emplace_back(child, AtSpiCall::property(bus, child, "Text.CaretOffset"),
                               AtSpiCall::property(bus, child, "Accessible.ChildCount"));
    }
    for (const auto &[child, caret, childCount] : std::as_const(asked)) {
        if (const QVariant offset = caret.value(); offset.isValid() && offset.toInt() >= 0)
            return child;
    }
    for (const auto &[child, caret, childCount] : std::as_const(asked)) {
        const bool isSearched = childCount.value().toInt() > 0 && depth < deepestQuotation;
        if (const auto found = isSearched ? caretWithin(bus, child, depth + 1) : std::nullopt)
            return found;
    }
    return {};
}

std::optional<AccessibleElement> AtSpiAccessibility::paragraphAtCaret(const AccessibleElement &page) const
{
    const bool isBrowser = AtSpiCall::toolkit(bus(), page).value().isValid();
    return isBrowser ? std::nullopt : caretWithin(bus(), page, 0);
}

/// List item, paragraph, heading and section, by AT-SPI's numbers, as WebKitGTK doesn't tell their names.
constexpr std::array<uint, 4> paragraphRoles = {32, 73, 83, 85};

bool AtSpiAccessibility::isSelectionWider(const AccessibleElement &paragraph) const
{
    const QDBusConnection line = bus();
    const auto around = AtSpiCall::property(line, paragraph, "Accessible.Parent").element();
    const uint number = AtSpiCall::method(line, paragraph, "Accessible.GetRole").value().toUInt();
    if (!around || std::ranges::find(paragraphRoles, number) == paragraphRoles.end())
        return false;
    const QList<AccessibleElement> all = children(*around);
    const auto isSelectedBeyond = [&](int step) {
        for (qsizetype i = all.indexOf(paragraph) + step, looked = 0; i >= 0 && i < all.size() && looked < 20;
             ++looked) {
            const AtSpiCall selection = AtSpiCall::method(line, all[i], "Text.GetSelection", {0});
            const AtSpiCall length = AtSpiCall::property(line, all[i], "Text.CharacterCount");
            if (selection.value(0).toInt() != selection.value(1).toInt())
                return true;
            if (length.value().toInt() > 0) // an empty paragraph may lie within a selection, so look beyond it
                return false;
            i += step;
        }
        return false;
    };
    return isSelectedBeyond(-1) || isSelectedBeyond(1);
}

bool AtSpiAccessibility::select(const AccessibleElement &element, TextRange range)
{
    const auto now = text(element);
    if (!now)
        return false;
    const Counting counting(bus(), element);
    const int start = counting.offset(now->value, range.location);
    const int end = counting.offset(now->value, range.location + range.length);
    return ask(element, u"Text"_s, u"SetCaretOffset"_s, {end}).toBool()
        && (start == end || ask(element, u"Text"_s, u"AddSelection"_s, {start, end}).toBool());
}

Written AtSpiAccessibility::replace(const AccessibleElement &element, TextRange range, const QString &replacement)
{
    const AccessibleDetails field = details({element}).constFirst();
    // A password can't be read back, and some toolkits would insert into its mask.
    const auto before = field.isEditable && !field.isSecure ? text(element) : std::nullopt;
    if (!before)
        return Written::No;
    const QDBusConnection line = bus();
    const Counting counting(line, element);
    const auto [location, length] = range;
    if (location + length > before->value.size())
        return Written::No;
    const int start = counting.offset(before->value, location), end = counting.offset(before->value, location + length);

    // The new text is inserted before the old one is deleted, which so survives if the program refuses.
    auto after = before;
    if (!replacement.isEmpty()) {
        const QVariantList what{end, replacement, counting.length(replacement)};
        if (AtSpiCall::method(line, element, "EditableText.InsertText", what).hasTimedOut())
            return Written::Unknown;
        after = text(element);
        if (!after)
            return Written::Unknown;
        if (after->value == before->value)
            return Written::No;
    }
    const qsizetype added = after->value.size() - before->value.size();
    if (length > 0) {
        if (!ask(element, u"EditableText"_s, u"DeleteText"_s, {start, end}).toBool())
            return replacement.isEmpty() ? Written::No : Written::Unknown;
        after = text(element);
    }

    if (!before->selection) // the caret is in another paragraph
        return Written::Yes;
    const TextRange caret = before->selectionAfter(range, std::max<qsizetype>(added, 0));
    // Some toolkits put the caret elsewhere. If the user has typed on meanwhile, it stays where it is.
    const QString expected = QString(before->value).replace(location, length, replacement);
    const TextRange present = after && after->selection ? *after->selection : caret;
    if (after && after->value == expected && (present.location != caret.location || present.length != caret.length))
        select(element, caret);
    return Written::Yes;
}

static std::optional<double> currentNumber(const QDBusConnection &bus, const AccessibleElement &element)
{
    const QVariant kept = AtSpiCall::property(bus, element, "Value.CurrentValue").value();
    return kept.isValid() ? std::optional(kept.toDouble()) : std::nullopt;
}

static void setCurrentNumber(const QDBusConnection &bus, const AccessibleElement &element, double number)
{
    const QVariantList what{u"org.a11y.atspi.Value"_s, u"CurrentValue"_s, QVariant::fromValue(QDBusVariant(number))};
    BusQuestion{element.program, element.path, u"org.freedesktop.DBus.Properties"_s, u"Set"_s, what}.answer(bus);
}

/// A number field of GTK shows what is written into it, but its program keeps the old number until this is set too.
static void setNumber(const QDBusConnection &bus, const AccessibleElement &element, const QString &shown)
{
    static const Expression numeral(uR"([-+]?[0-9][0-9.,]*)");
    bool isNumber = false;
    const double number = QLocale::system().toDouble(numeral->match(shown).captured(), &isNumber);
    const auto kept = currentNumber(bus, element);
    if (isNumber && kept && kept != number)
        setCurrentNumber(bus, element, number);
}

/// For the name in a file dialog of Qt: unless it was typed, the dialog saves to the file that is chosen in its list.
static bool mustBeTyped(const QDBusConnection &bus, const AccessibleElement &field)
{
    constexpr uint dialog = 16;
    const AtSpiCall states = AtSpiCall::method(bus, field, "Accessible.GetState");
    const auto parent = AtSpiCall::property(bus, field, "Accessible.Parent").element();
    return parent && !states.states().has(AtSpiStates::Focused) && isOfQt(bus, field)
        && AtSpiCall::method(bus, *parent, "Accessible.GetRole").value().toUInt() == dialog;
}

/// The selection once all of that text is replaced by another: it stays with its words, or else behind the new ones.
static TextRange selectionIn(const AccessibleText &before, QStringView after)
{
    const QStringView old(before.value);
    const qsizetype first = std::ranges::mismatch(old, after).in1 - old.begin();
    const qsizetype most = std::min(old.size(), after.size()) - first;
    qsizetype kept = 0;
    while (kept < most && old[old.size() - 1 - kept] == after[after.size() - 1 - kept])
        ++kept;
    return before.selectionAfter({first, old.size() - first - kept}, after.size() - first - kept);
}

Written AtSpiAccessibility::setValue(const AccessibleElement &element, const QString &value)
{
    const AccessibleDetails field = details({element}).constFirst();
    // Firefox says that it has taken a password, but keeps the old one, and no password can be read back.
    if (!field.isEditable || !field.isEnabled || field.isSecure)
        return Written::No;
    if (mustBeTyped(bus(), element))
        return Written::No;
    const auto before = text(element);
    const AtSpiCall call = AtSpiCall::method(bus(), element, "EditableText.SetTextContents", {value});
    if (call.hasTimedOut())
        return Written::Unknown;
    if (!call.value().toBool())
        return Written::No;
    const auto after = text(element);
    if (!before || !after)
        return Written::Unknown;
    if (field.role == "AXIncrementor"_L1) {
        if (after->value.isEmpty() && !value.isEmpty()) { // GTK refuses words in a number field, and empties it
            AtSpiCall::method(bus(), element, "EditableText.SetTextContents", {before->value});
            return Written::No;
        }
        setNumber(bus(), element, after->value);
    }
    // Some editors put the caret at the text's beginning, where the user's next words would go, also if they keep the old text.
    if (before->selection && !before->value.isEmpty()) {
        const TextRange selection = selectionIn(*before, after->value);
        if (after->selection != selection)
            select(element, selection);
    }
    return after->value == value || after->value != before->value ? Written::Yes : Written::No;
}
