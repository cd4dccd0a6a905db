/*
 * Finds out what the elements of other programs are, where they lie and what lies around them. The
 * centre is details(), which asks every element the same questions, chooses further ones by the
 * role and states that come back, and only then fills in frames, values and titles. gridOf
 * supplies the conversion between the places a program tells and pixels. The private helpers climb
 * to the parents or search downwards, and placeToClick, isCoveredAt and boxesAround build on them
 * to judge a click or describe the surroundings.
 */
#include "Platform/Linux/AtSpi/AtSpiAccessibility.h"

#include "Platform/Expression.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Linux/AtSpi/AtSpiCall.h"
#include "Platform/Linux/AtSpi/AtSpiRole.h"
#include "Platform/Linux/BusQuestion.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

namespace {

// At most this many characters of a field's text are fetched as its value.
constexpr int valueLength = 400;
// The number of elements that landmarks() visits on its way up, which also ends the walk if
// parents form a circle.
constexpr int mostLandmarks = 40;

/// The questions that every element is asked.
struct Questions
{
    AtSpiCall role, states, name, description, childCount;
};

/// The questions that depend on the first answers. Programs complain in their logs about a question that does not suit
/// an element.
struct FollowUp
{
    // One that is unset was not asked, which differs from an empty answer: details() treats an
    // empty rectangle as a sign only if it had asked for one.
    std::optional<AtSpiCall> extents, length, page, field, relations;
};

/// In GTK 4 an element without a name is called by its class, "GtkButton".
QString nameOf(const Questions &asked, bool isGtk4)
{
    // Matches the whole name, so that "GtkButton" is dropped but a real title such as "Gtk
    // settings" stays.
    static const Expression className(uR"(\A(?:Gtk|Adw)[A-Z]\w+\z)");
    const QString name = asked.name.value().toString();
    return isGtk4 && name.contains(className) ? QString() : name;
}

// Uses the first answers alone. What needs a second question, such as frame, value, URL and
// placeholder, is added later by details().
AccessibleDetails detailsOf(const Questions &asked, const AtSpiRole &role, bool isGtk4)
{
    // An element that tells no states at all is taken to be enabled and showing, so that it isn't
    // lost for want of an answer.
    const AtSpiStates states = asked.states.states();
    const bool isRoot = role.word == u"AXApplication";
    const bool isPicture = role.word == u"AXImage"; // files in Caja are pictures, and don't say that they are enabled
    AccessibleDetails details{.role = role.word.toString(),
                              .title = nameOf(asked, isGtk4),
                              .description = asked.description.value().toString(),
                              .roleDescription = role.description.toString(),
                              .childCount = asked.childCount.value().toInt(),
                              .isEnabled = isRoot || !states.bits || states.has(AtSpiStates::Enabled)
                                  || states.has(AtSpiStates::Sensitive) || isPicture,
                              .isShowing = isRoot || !states.bits || states.has(AtSpiStates::Showing)
                                  || (isGtk4 && states.has(AtSpiStates::Visible)), // GTK 4 never says "showing"
                              .isActive = states.has(AtSpiStates::Active),
                              .isFocused = states.has(AtSpiStates::Focused),
                              .isSelected = states.has(AtSpiStates::Selected),
                              .isModal = states.has(AtSpiStates::Modal),
                              .isEditable = states.has(AtSpiStates::Editable) && !states.has(AtSpiStates::ReadOnly),
                              .isSecure = role.kind == AtSpiRole::Password,
                              .isTerminal = role.kind == AtSpiRole::Terminal};
    // The role alone doesn't tell a field of one line from a larger one, so the state decides.
    if (details.role == "AXTextField"_L1 && states.has(AtSpiStates::MultiLine)) {
        details.role = u"AXTextArea"_s;
        details.roleDescription = u"text area"_s;
    }
    if (Text::isAmong(details.role, {u"AXCheckBox", u"AXRadioButton"}))
        details.isTicked = states.has(AtSpiStates::Checked);
    // Tests the title after nameOf has cleared it, so that a GTK 4 box called by its class still
    // counts as mere layout.
    details.isLayoutOnly =
        role.kind == AtSpiRole::Box && details.title.isEmpty() && details.description.isEmpty() && !details.isEditable;
    return details;
}

bool isOfGtk4(const AtSpiCall &toolkit)
{
    // Capitals matter: up to GTK 3 the toolkit calls itself "gtk".
    return toolkit.value().toString() == "GTK"_L1;
}

struct Box
{
    AccessibleElement element;
    AtSpiRole role;
};

/// What the element lies in, the innermost first, up to its window. The limit is for faulty programs, whose element may
/// be its own child.
QList<Box> boxesOf(const QDBusConnection &line, const AccessibleElement &element)
{
    constexpr int most = 60;
    QList<Box> boxes;
    auto next = AtSpiCall::property(line, element, "Accessible.Parent").element();
    // The window is still added, as the last box, and ends the climb. The element itself is not in
    // the list. If a parent gives no answer, the list simply ends early, so callers can't take its
    // last box for a window.
    while (next && boxes.size() < most && (boxes.isEmpty() || boxes.constLast().role.word != u"AXWindow")) {
        // Asked before the role is waited for, so that both answers are under way together.
        const AtSpiCall parent = AtSpiCall::property(line, *next, "Accessible.Parent");
        const QVariant number = AtSpiCall::method(line, *next, "Accessible.GetRole").value();
        boxes << Box{*next, AtSpiRole::of(number.toUInt())};
        next = parent.element();
    }
    return boxes;
}

/// The box with that part, not far below `box`. Only from above it is found for sure: in LibreOffice, the parent that a
/// part tells changes.
std::optional<AccessibleElement> boxWith(const QDBusConnection &line, const AccessibleElement &part,
                                         const AccessibleElement &box, int depth = 0)
{
    // A box is found at most this many levels below the one given at the start. The limit keeps
    // the search from walking through a whole document.
    constexpr int deepest = 3;
    const QList<AccessibleElement> parts = AtSpiCall::method(line, box, "Accessible.GetChildren").elements();
    // Looks at all direct parts before going into any of them.
    if (parts.contains(part))
        return box;
    for (const AccessibleElement &each : depth < deepest ? parts : QList<AccessibleElement>()) {
        if (const auto found = boxWith(line, part, each, depth + 1))
            return found;
    }
    return {};
}

/// The heading of the control's column in a table, or else that of its row. It is all that names most fields of an
/// invoice or a timesheet in a web page.
QString headingOf(const QDBusConnection &line, AccessibleElement control)
{
    constexpr int mostBoxes = 4;
    constexpr uint tableCell = 56;
    for (int step = 0; step < mostBoxes; ++step) {
        const auto around = AtSpiCall::property(line, control, "Accessible.Parent").element();
        // Stays 0 if there is no parent. The loop depends on 0 not being a Box, because `around`
        // is read after that test.
        const uint role = around ? AtSpiCall::method(line, *around, "Accessible.GetRole").value().toUInt() : 0;
        if (role == tableCell) {
            const AtSpiCall ofColumn = AtSpiCall::method(line, *around, "TableCell.GetColumnHeaderCells");
            const AtSpiCall ofRow = AtSpiCall::method(line, *around, "TableCell.GetRowHeaderCells");
            // The column's headings stand first, so that first() takes a row's heading only if the
            // column has none.
            const QList<AccessibleElement> headings = ofColumn.elements() + ofRow.elements();
            return headings.isEmpty()
                ? QString()
                : AtSpiCall::property(line, headings.first(), "Accessible.Name").value().toString();
        }
        // Climbs through plain boxes alone. Past any other kind of element, a cell further out
        // would no longer be about this control.
        if (AtSpiRole::of(role).kind != AtSpiRole::Box)
            break;
        control = *around;
    }
    return {};
}

} // namespace

AtSpiGrid AtSpiAccessibility::gridOf(const AccessibleElement &element, bool isGtk4) const
{
    // Nothing has to be converted here, which spares the questions about process and windows.
    if (!isGtk4 && m_scale == 1)
        return {};
    const QDBusConnection line = bus();
    const int pid = BusQuestion::processOf(element.program).answer(line).toInt();
    const QList<DesktopWindow> all = Platform::current().windows->onScreen();
    for (const AccessibleElement &window : children(AtSpiCall::rootOf(element))) {
        const AtSpiCall extents = AtSpiCall::method(line, window, "Component.GetExtents", {0U});
        const QString title = name(window);
        const QRect told = extents.rectangle();
        // The desktop's title may go on after the name that the program tells, so the beginning is
        // compared. A window without a name matches the first window of the process on layer 0.
        const auto here = std::ranges::find_if(all, [&](const DesktopWindow &each) {
            return each.ownerPid == pid && each.layer == 0 && each.title.startsWith(title);
        });
        if (told.isEmpty() || here == all.end())
            continue;
        // Desktop units become pixels: at a scale of 2, a window at (100, 50) of 800 x 600 becomes
        // one at (200, 100) of 1600 x 1200.
        return AtSpiGrid::between(told, {here->position * m_scale, here->size * m_scale}, m_scale);
    }
    return {};
}

// Returns exactly one entry for each element, in the same order. Callers that ask about a single
// element take constFirst() without a check and depend on this.
QList<AccessibleDetails> AtSpiAccessibility::details(const QList<AccessibleElement> &elements) const
{
    const QDBusConnection line = bus();
    // Under Wayland programs tell places from their window's corner, and a click there would hit something else.
    const bool hasPlaces = !qEnvironmentVariableIsSet("WAYLAND_DISPLAY");
    // Asked once, for the first element, so all elements of a call should belong to one program.
    // value(0) also copes with an empty list.
    const AtSpiCall toolkit = AtSpiCall::toolkit(line, elements.value(0));
    QList<Questions> asked;
    for (const AccessibleElement &element : elements) {
        asked << Questions{AtSpiCall::method(line, element, "Accessible.GetRole"),
                           AtSpiCall::method(line, element, "Accessible.GetState"),
                           AtSpiCall::property(line, element, "Accessible.Name"),
                           AtSpiCall::property(line, element, "Accessible.Description"),
                           AtSpiCall::property(line, element, "Accessible.ChildCount")};
    }

    const bool isGtk4 = isOfGtk4(toolkit);
    QList<AccessibleDetails> all(elements.size());
    QList<FollowUp> followUps(elements.size());
    for (qsizetype index = 0; index < elements.size(); ++index) {
        const QVariant number = asked[index].role.value();
        // An element that gives no role or is gone keeps its default details and gets no further
        // questions, but it still holds its place in the list.
        if (!number.isValid() || asked[index].states.states().has(AtSpiStates::Defunct))
            continue;
        const AtSpiRole role = AtSpiRole::of(number.toUInt());
        const AccessibleDetails &details = all[index] = detailsOf(asked[index], role, isGtk4);
        const AccessibleElement &element = elements[index];
        // In Firefox, plain text is no element but belongs to the nameless box around it.
        const bool mayHoldWords = !details.isLayoutOnly || details.childCount == 0;
        // Places are asked for only where they can matter, since each costs a question: not for
        // hidden elements, nor for nameless boxes that have children.
        if (hasPlaces && details.isShowing && mayHoldWords && details.role != "AXApplication"_L1)
            followUps[index].extents = AtSpiCall::method(line, element, "Component.GetExtents", {0U});
        // Password fields are of another kind, so neither their length nor their text is asked
        // for.
        if (role.kind == AtSpiRole::Field)
            followUps[index].length = AtSpiCall::property(line, element, "Text.CharacterCount");
        // An answer here also marks the element as a control that may need a title from its
        // surroundings, see the last loop.
        if (role.kind == AtSpiRole::Field || details.isSecure || details.role == "AXComboBox"_L1)
            followUps[index].field = AtSpiCall::method(line, element, "Accessible.GetAttributes");
        if (followUps[index].field && details.title.isEmpty()) // in GTK a field's title stands in a label beside it
            followUps[index].relations = AtSpiCall::method(line, element, "Accessible.GetRelationSet");
        if (role.kind == AtSpiRole::Page)
            followUps[index].page = AtSpiCall::method(line, element, "Document.GetAttributes");
    }

    const bool havePlaces =
        std::ranges::any_of(followUps, [](const FollowUp &each) { return each.extents.has_value(); });
    // gridOf asks several questions of its own, so it is called only if a place was asked for.
    // That also makes sure that there is a first element.
    const AtSpiGrid grid = havePlaces ? gridOf(elements.first(), isGtk4) : AtSpiGrid();
    QList<std::pair<qsizetype, AtSpiCall>> texts, captions;
    for (qsizetype index = 0; index < elements.size(); ++index) {
        const auto &[extents, length, page, field, relations] = followUps[index];
        const QRectF frame = extents ? extents->rectangle() : QRect();
        if (!frame.isEmpty())
            all[index].frame = grid.pixelsOf(frame);
        else if (isGtk4 && extents)
            all[index].isShowing = false;
        // A text of 1200 characters is read up to 400. With a length of 0 or no answer, nothing is
        // asked and the value stays unset.
        if (const int count = length ? std::min(length->value().toInt(), valueLength) : 0; count > 0)
            texts.emplace_back(index, AtSpiCall::method(line, elements[index], "Text.GetText", {0, count}));
        const auto attributes = page ? page->attributes() : QMap<QString, QString>();
        // "URI" is preferred, and "DocURL" is used if it is absent.
        if (const QString url = attributes.value(u"URI"_s, attributes.value(u"DocURL"_s)); !url.isEmpty())
            all[index].url = url;
        if (field) { // browsers say "placeholder", GTK says "placeholder-text"
            const auto ofField = field->attributes();
            all[index].placeholder = ofField.value(u"placeholder"_s, ofField.value(u"placeholder-text"_s));
            const QString kind = ofField.value(u"class"_s);
            all[index].isTerminal = kind == "xterm-helper-textarea"_L1; // the terminal within an editor such as VS Code
            // Firefox takes a page's message box for a field of one line.
            if (all[index].role == "AXTextField"_L1 && ofField.value(u"tag"_s) == "div"_L1)
                all[index].role = u"AXTextArea"_s;
        }
        // The label is another element, so its name takes one more question. It was looked for
        // only if the title is empty.
        if (const auto caption = relations ? relations->related(AtSpiCall::LabelledBy) : std::nullopt)
            captions.emplace_back(index, AtSpiCall::property(line, *caption, "Accessible.Name"));
    }
    for (const auto &[index, call] : std::as_const(texts))
        all[index].value = call.value().toString();
    // Has to come before the headings below, which would otherwise replace the title that a label
    // gives.
    for (const auto &[index, call] : std::as_const(captions))
        all[index].title = call.value().toString();
    for (qsizetype index = 0; index < elements.size(); ++index) {
        AccessibleDetails &control = all[index];
        // Browsers call a field by its placeholder, such as "0.00".
        const bool isNamed = std::ranges::any_of(control.title, [](QChar sign) { return sign.isLetter(); })
            && control.title != control.placeholder;
        // "0.00" has no letter and gives way to the heading "Amount", and so does a title that
        // only repeats the placeholder. A title with letters of its own stays. Without a heading
        // the old title is kept. headingOf waits for answers at each step, so it isn't called for
        // controls that have a name.
        if (!isNamed && (followUps[index].field || Text::isAmong(control.role, {u"AXCheckBox", u"AXRadioButton"}))) {
            if (const QString heading = headingOf(line, elements[index]); !heading.isEmpty())
                control.title = heading;
        }
    }
    return all;
}

// Children that give no answer are skipped, so the result can be shorter than `count`, and a
// position in it isn't the child's index.
QList<AccessibleElement> AtSpiAccessibility::someChildren(const AccessibleElement &element, int first, int count) const
{
    const QDBusConnection line = bus();
    QList<AtSpiCall> asked;
    for (int index = first; index < first + count; ++index)
        asked << AtSpiCall::method(line, element, "Accessible.GetChildAtIndex", {index});
    QList<AccessibleElement> found;
    for (const AtSpiCall &call : std::as_const(asked)) {
        if (const auto child = call.element())
            found << *child;
    }
    return found;
}

QList<AccessibleElement> AtSpiAccessibility::boxesAround(const AccessibleElement &element, Outermost outermost) const
{
    QList<AccessibleElement> boxes;
    for (const Box &box : boxesOf(bus(), element)) {
        // Counts the page or window, whichever comes first from inside, as the end. For a field in
        // a group in a page, the result is the group, and with Outermost::Taken also the page.
        const bool isLast = box.role.kind == AtSpiRole::Page || box.role.word == u"AXWindow";
        if (!isLast || outermost == Outermost::Taken)
            boxes << box.element;
        if (isLast)
            break;
    }
    return boxes;
}

QString AtSpiAccessibility::address(const AccessibleElement &link) const
{
    // A link can have several targets. The first one is taken.
    return AtSpiCall::method(bus(), link, "Hyperlink.GetURI", {0}).value().toString();
}

/// LibreOffice learns where the pane below its menu bar is only when the pointer moves there. Until then, the places on
/// the screen that it tells are off by the menu bar's height, and a click would hit another button. Those in the window
/// never change.
std::optional<QRectF> AtSpiAccessibility::placeToClick(const AccessibleElement &element) const
{
    constexpr uint rootPane = 46, onScreen = 0, inWindow = 1;
    const auto frame = details({element}).constFirst().frame;
    // Other programs tell the right place at once. Without a frame there is nothing to click.
    if (!frame || !isOfLibreOffice(element))
        return frame;
    const QDBusConnection line = bus();
    const QList<Box> around = boxesOf(line, element);
    // The innermost pane is taken, as the boxes run from the inside out.
    const auto pane = std::ranges::find(around, rootPane, [](const Box &box) { return box.role.number; });
    if (pane == around.end()) { // it lies in a menu or dialog, unless the answers came too late
        // A window, dialog or application among the boxes shows that the climb got far enough to
        // be sure that there is no pane. Otherwise no place is better than one that may be off.
        const bool isWhole = std::ranges::any_of(around, [](const Box &box) {
            return Text::isAmong(box.role.word, {u"AXWindow", u"AXDialog", u"AXApplication"});
        });
        return isWhole ? frame : std::nullopt;
    }
    for (const AccessibleElement &window : children(AtSpiCall::rootOf(element))) {
        // Searches down from each window for the box that holds the pane, and uses that box's
        // place on the screen in the pane's stead.
        const auto box = boxWith(line, pane->element, window);
        if (!box)
            continue;
        const AtSpiCall outer = AtSpiCall::method(line, *box, "Component.GetExtents", {onScreen});
        const AtSpiCall inner = AtSpiCall::method(line, pane->element, "Component.GetExtents", {inWindow});
        const AtSpiCall own = AtSpiCall::method(line, element, "Component.GetExtents", {inWindow});
        const QRect place = outer.rectangle(), told = inner.rectangle(), itself = own.rectangle();
        // One missing rectangle would shift the result to a wrong place, so none is returned.
        if (place.isEmpty() || told.isEmpty() || itself.isEmpty())
            return {};
        // Moves the element from its window's places to the screen's. With the box at (100, 230),
        // the pane at (0, 30) and the element at (40, 80), the shift is (100, 200) and the element
        // lands at (140, 280).
        return gridOf(element, false).pixelsOf(itself.translated(place.topLeft() - told.topLeft()));
    }
    return {};
}

bool AtSpiAccessibility::isCoveredAt(const AccessibleElement &element, QPoint place) const
{
    constexpr uint onScreen = 0;
    constexpr int deepest = 60;
    const QDBusConnection line = bus();
    const QList<Box> around = boxesOf(line, element);
    // Only elements within a page are checked. For all others the answer is false.
    if (std::ranges::none_of(around, [](const Box &box) { return box.role.kind == AtSpiRole::Page; }))
        return false;
    // The place comes in pixels, but the program expects its own measure, so the grid is used
    // backwards.
    const QPoint told = gridOf(element, isOfGtk4(AtSpiCall::toolkit(line, element))).toldOf(place).toPoint();
    const auto elementAt = [&](const AccessibleElement &box) {
        return AtSpiCall::method(line, box, "Component.GetAccessibleAtPoint", {told.x(), told.y(), onScreen}).element();
    };
    // Begins at the outermost box, so that something lying over the element in another branch can
    // be hit too. The list has at least the page here.
    AccessibleElement hit = around.constLast().element;
    elementAt(hit); // Firefox finds nothing the first time
    // Each answer may be only a box on the way, so it is asked again until it names nothing
    // further or itself. The limit ends a circle.
    for (int depth = 0; depth < deepest; ++depth) {
        const auto next = elementAt(hit);
        if (!next || *next == hit)
            break;
        hit = *next;
    }
    const auto isAmong = [](const QList<Box> &boxes, const AccessibleElement &box) {
        return std::ranges::find(boxes, box, &Box::element) != boxes.end();
    };
    // Hitting the icon inside a button or the box around it doesn't count as covered, but hitting
    // a banner from another branch does. The climb from the hit element comes last because it
    // takes the most questions.
    return hit != element && !isAmong(around, hit) && !isAmong(boxesOf(line, hit), element);
}

QStringList AtSpiAccessibility::landmarks(const AccessibleElement &element) const
{
    const QDBusConnection line = bus();
    QStringList marks;
    std::optional<AccessibleElement> next = element;
    for (int step = 0; next && step < mostLandmarks; ++step) {
        const AtSpiCall attributesCall = AtSpiCall::method(line, *next, "Accessible.GetAttributes");
        const AtSpiCall title = AtSpiCall::property(line, *next, "Accessible.Name");
        const AtSpiCall parent = AtSpiCall::property(line, *next, "Accessible.Parent");
        const QVariant number = AtSpiCall::method(line, *next, "Accessible.GetRole").value();
        const AtSpiRole role = AtSpiRole::of(number.toUInt());
        // Ends before the page, window or application, whose names would say nothing about this
        // part of it.
        if (!number.isValid() || role.kind == AtSpiRole::Page || role.word == u"AXWindow"
            || role.word == u"AXApplication")
            break;
        const auto attributes = attributesCall.attributes();
        // A dialog gives the word "dialog" in place of its title. The marks run from the element
        // itself outwards.
        marks << (role.word == u"AXDialog" ? u"dialog"_s : title.value().toString()) << attributes.value(u"class"_s)
              << attributes.value(u"id"_s) << attributes.value(u"xml-roles"_s)
              << attributes.value(u"text-input-type"_s);
        next = parent.element();
    }
    // Empty marks go, so a mark's position doesn't tell whether it was a title, a class or an id.
    marks.removeAll(QString());
    return marks;
}
