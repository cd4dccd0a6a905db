#include "Desktop/Control/CaptionedField.h"

#include "Desktop/Control/DropDown.h"
#include "Platform/Text.h"

#include <algorithm>
#include <limits>

using namespace Qt::StringLiterals;

constexpr double widestGap = 240;
constexpr double highestGap = 24;
constexpr int deepest = 11;
constexpr double unrelated = std::numeric_limits<double>::infinity();

/// Any field of the caption's row is nearer than one below.
static double distance(const QRectF &caption, const QRectF &field)
{
    const double across = field.left() - caption.right(), down = field.top() - caption.bottom();
    const double middle = caption.center().y();
    if (middle >= field.top() && middle <= field.bottom() && across >= -2 && across <= widestGap)
        return across;
    const bool isBelow =
        down >= -2 && down <= highestGap && field.left() < caption.center().x() && caption.left() < field.right();
    return isBelow ? widestGap + highestGap + down : unrelated;
}

CaptionedField::Found CaptionedField::find(const Accessibility &accessibility, const DesktopAXWalk &walk,
                                           const DesktopAXService::Node &caption)
{
    if (!caption.frame)
        return {};
    const auto windowOf = [](const QString &path) { return path.section(u'.', 0, 2); };
    const auto isNameless = [&accessibility](const DesktopAXWalk::Stop &stop) {
        const AccessibleDetails &field = stop.details;
        if (field.role == "AXComboBox"_L1 && !within(accessibility, stop.element)) // GTK names it by what is chosen
            return field.title.isEmpty() || DropDown::choices(accessibility, stop.element).contains(field.title);
        if (field.role == "AXButton"_L1) // the lists in LibreOffice's dialogs
            return field.title.isEmpty() && accessibility.isOfLibreOffice(stop.element);
        // Never a text of many lines: that is the document which lies below a tool bar's captions.
        return Text::isAmong(field.role, {u"AXTextField", u"AXIncrementor"}) && field.isEditable
            && field.title.isEmpty();
    };
    // A caption beside a slider or a check box belongs to that, and not to the field below.
    const auto takesNoText = [](const DesktopAXWalk::Stop &stop) {
        return Text::isAmong(stop.details.role, {u"AXSlider", u"AXCheckBox", u"AXRadioButton"});
    };
    const bool isCell = caption.role == "AXCell"_L1; // what is below may belong to any line of the table
    std::optional<AccessibleElement> nearest;
    double least = isCell ? widestGap : unrelated;
    const bool isWhole = walk.run(false, caption.depth + 2, [&](const DesktopAXWalk::Stop &stop) {
        const auto &frame = stop.details.frame;
        if (frame && windowOf(stop.path) == windowOf(caption.path) && distance(*caption.frame, *frame) < least
            && (takesNoText(stop) || isNameless(stop))) {
            least = distance(*caption.frame, *frame);
            nearest = takesNoText(stop) ? std::nullopt : std::optional(stop.element);
        }
        return true;
    });
    return {nearest, isWhole};
}

std::optional<AccessibleElement> CaptionedField::within(const Accessibility &accessibility,
                                                        const AccessibleElement &box)
{
    constexpr int mostParts = 20, mostLevels = 9; // a sheet has millions, and an office wraps its fields many times
    QList<AccessibleElement> parts{box};
    for (int level = 0; level < mostLevels && !parts.isEmpty(); ++level) {
        QList<AccessibleElement> inner, fields;
        const QList<AccessibleDetails> details = accessibility.details(parts);
        for (qsizetype index = 0; index < parts.size(); ++index) {
            if (level > 0 && details[index].isEditable && details[index].isShowing)
                fields << parts[index];
            inner << accessibility.someChildren(parts[index], 0, std::min(details[index].childCount, mostParts));
        }
        if (!fields.isEmpty())
            return fields.size() == 1 ? std::optional(fields.first()) : std::nullopt;
        parts = inner.first(std::min<qsizetype>(inner.size(), mostParts));
    }
    return std::nullopt;
}

std::optional<DesktopAXService::Match> CaptionedField::onlyNameless(const DesktopAXWalk &walk, int pid,
                                                                    const QString &kind)
{
    std::optional<DesktopAXService::Match> only;
    int found = 0;
    AccessibleElement window;
    QString title;
    const QString name = kind.toLower();
    const bool isWhole = walk.run(false, deepest, [&](const DesktopAXWalk::Stop &stop) {
        const AccessibleDetails &field = stop.details;
        if (stop.depth == 1) {
            window = stop.element;
            title = field.title.toLower();
        }
        const bool isOfFile = field.role == "AXTextArea"_L1
            && (Text::containsWord(title, name) || field.value.trimmed().toLower().startsWith(name));
        if (field.isEditable && field.isShowing && field.title.isEmpty() && field.description.isEmpty()
            && (Text::containsWord(field.roleDescription, name) || name == field.role.toLower() || isOfFile)) {
            only = DesktopAXService::Match{
                {.role = field.role, .label = field.roleDescription}, stop.element, pid, true, window, stop.isInPage};
            ++found;
        }
        return found < 2;
    });
    return isWhole && found == 1 ? only : std::nullopt;
}
