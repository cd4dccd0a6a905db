#include "Platform/Linux/AtSpi/AtSpiFocus.h"

#include "Platform/Linux/AtSpi/AtSpiCall.h"
#include "Platform/Linux/BusQuestion.h"
#include "Platform/Platform.h"
#include "Platform/ProcessFamily.h"

#include <QDeadlineTimer>

#include <algorithm>
#include <array>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto searchTime = 1000ms; // LibreOffice's many buttons alone take half of it on a busy machine
constexpr int mostChildren = 200;
constexpr qsizetype mostAnnounced = 4;
constexpr uint panel = 39; // AT-SPI's number of the role

void AtSpiFocus::follow(QDBusConnection bus)
{
    bus.connect({}, {}, u"org.a11y.atspi.Event.Object"_s, u"StateChanged"_s, {u"focused"_s}, {}, this,
                SLOT(noteState(QDBusMessage)));
    AtSpiCall::method(bus, {u"org.a11y.atspi.Registry"_s, u"/org/a11y/atspi/registry"_s}, "Registry.RegisterEvent",
                      {u"object:state-changed:focused"_s, QStringList(), QString()})
        .value();
}

void AtSpiFocus::noteState(const QDBusMessage &signal)
{
    if (signal.arguments().value(1).toInt() == 1)
        remember({signal.service(), signal.path()});
}

void AtSpiFocus::remember(const AccessibleElement &element) const
{
    const std::scoped_lock lock(m_guard);
    m_announced.removeOne(element);
    m_announced.prepend(element);
    m_announced.resize(std::min(m_announced.size(), mostAnnounced));
}

/// Whether to look for the focus within an element. Not in tables, which say that they manage their children and have
/// far too many. But an editor's document says so too, and under KDE so do all panes of LibreOffice, which can't have
/// the keys themselves.
static bool mayHoldFocus(const AtSpiStates &states, bool tellsWhatShows)
{
    return (states.has(AtSpiStates::Showing) || !tellsWhatShows)
        && (!states.has(AtSpiStates::ManagesDescendants) || states.has(AtSpiStates::Editable)
            || !states.has(AtSpiStates::Focusable));
}

static bool isFocusable(const QDBusConnection &bus, const AccessibleElement &element)
{
    return AtSpiCall::method(bus, element, "Accessible.GetState").states().has(AtSpiStates::Focusable);
}

/// In Qt the current item of a list, and the current tab, say that they have the focus even if they don't.
static bool isOnlyCurrent(const QDBusConnection &bus, const AccessibleElement &element)
{
    constexpr std::array<uint, 4> items = {32, 37, 56, 91}; // list item, tab, cell and tree item
    const AtSpiCall around = AtSpiCall::property(bus, element, "Accessible.Parent");
    const uint role = AtSpiCall::method(bus, element, "Accessible.GetRole").value().toUInt();
    if (std::ranges::find(items, role) == items.end() || !around.element()
        || AtSpiCall::toolkit(bus, element).value().toString() != "Qt"_L1)
        return false;
    return !AtSpiCall::method(bus, *around.element(), "Accessible.GetState").states().has(AtSpiStates::Focused);
}

/// The innermost element with the focus: a page has it together with its field. Within Qt's text fields lies a bare
/// area that claims the focus too; there the field counts.
static std::optional<AccessibleElement> search(const QDBusConnection &bus, const AccessibleElement &parent,
                                               bool tellsWhatShows, const QDeadlineTimer &end, int depth = 0)
{
    QList<std::tuple<AccessibleElement, AtSpiCall, AtSpiCall>> asked;
    for (const AccessibleElement &child : AtSpiCall::method(bus, parent, "Accessible.GetChildren").elements()) {
        asked.emplace_back(child, AtSpiCall::method(bus, child, "Accessible.GetState"),
                           AtSpiCall::property(bus, child, "Accessible.ChildCount"));
    }
    // The window that has the keys first: beside many documents, the time would be over before it.
    const auto active = std::ranges::find_if(
        asked, [](const auto &each) { return std::get<1>(each).states().has(AtSpiStates::Active); });
    std::rotate(asked.begin(), active, asked.end());
    std::optional<AccessibleElement> sheet;
    for (const auto &[child, call, childCount] : std::as_const(asked)) {
        const AtSpiStates states = call.states();
        const int count = childCount.value().toInt();
        const bool hasFewChildren = count > 0 && count <= mostChildren && depth < 64;
        if (hasFewChildren && mayHoldFocus(states, tellsWhatShows) && !end.hasExpired()) {
            const auto inner = search(bus, child, tellsWhatShows, end, depth + 1);
            if (inner && (!states.has(AtSpiStates::Focused) || isFocusable(bus, *inner)))
                return inner;
        }
        if (!states.has(AtSpiStates::Focused) || isOnlyCurrent(bus, child))
            continue;
        if (!states.has(AtSpiStates::ManagesDescendants))
            return child;
        // In LibreOffice a sheet claims the focus even while a cell is edited, whose text lies beside the sheet.
        sheet = child;
    }
    return sheet;
}

/// The focus in a page that another process draws for the program, as in mail programs. If the announced element isn't
/// part of the page's tree, this gives the page.
static std::optional<AccessibleElement> focusInPage(const QDBusConnection &bus, const AccessibleElement &program,
                                                    const AccessibleElement &announced)
{
    constexpr int mostSteps = 20, mostAncestors = 7;
    const auto processOf = [&bus](const AccessibleElement &element) {
        return BusQuestion::processOf(element.program).answer(bus).toInt();
    };
    const Processes &processes = *Platform::current().processes;
    if (!ProcessFamily::withAncestors(processOf(announced), mostAncestors, processes).contains(processOf(program)))
        return {}; // a page of some other program: that may hang, so it is asked nothing
    std::optional<AccessibleElement> around = announced, focused;
    bool isField = false;
    for (int step = 0; around && around->program == announced.program && step < mostSteps; ++step) {
        const AtSpiCall states = AtSpiCall::method(bus, *around, "Accessible.GetState");
        const AtSpiCall parent = AtSpiCall::property(bus, *around, "Accessible.Parent");
        if (!isField && states.states().has(AtSpiStates::Focused) && states.states().has(AtSpiStates::Showing)) {
            focused = around;
            isField = states.states().has(AtSpiStates::Editable);
        }
        around = parent.element();
    }
    return around && around->program == program.program ? focused : std::nullopt;
}

std::optional<AccessibleElement> AtSpiFocus::within(const QDBusConnection &bus, const AccessibleElement &program) const
{
    std::unique_lock lock(m_guard);
    const QList<AccessibleElement> announced = m_announced;
    lock.unlock();
    std::optional<AccessibleElement> claimant;
    for (const AccessibleElement &element : announced) {
        if (element.program != program.program) {
            if (const auto inPage = focusInPage(bus, program, element))
                return inPage;
            continue;
        }
        const AtSpiCall call = AtSpiCall::method(bus, element, "Accessible.GetState");
        if (call.hasTimedOut())
            return {};
        if (!call.states().has(AtSpiStates::Focused) || isOnlyCurrent(bus, element))
            continue;
        const uint role = AtSpiCall::method(bus, element, "Accessible.GetRole").value().toUInt();
        if (call.states().has(AtSpiStates::Focusable) && role != panel)
            return element;
        // LibreOffice announces its text first, and then the pane around it. Thunderbird may do so, too.
        if (!claimant)
            claimant = element;
    }
    // GTK 4 never says that a control is in view, and puts controls into many boxes.
    const bool tellsWhatShows = AtSpiCall::toolkit(bus, program).value().toString() != "GTK"_L1;
    const auto found = search(bus, program, tellsWhatShows, QDeadlineTimer(searchTime));
    if (found && !tellsWhatShows)
        remember(*found);
    return found ? found : claimant;
}

#include "moc_AtSpiFocus.cpp"
