#include "Platform/Linux/AtSpi/AtSpiAccessibility.h"

#include "Platform/Linux/AtSpi/AtSpiCall.h"
#include "Platform/Linux/BusQuestion.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

constexpr auto busName = "a11y"_L1;
constexpr qsizetype deepestMenu = 5;

AtSpiAccessibility::~AtSpiAccessibility()
{
    m_start.waitForDone();
    QDBusConnection::disconnectFromBus(busName);
}

std::optional<AccessibleElement> AtSpiAccessibility::application(int pid) const
{
    for (const auto &program : children({u"org.a11y.atspi.Registry"_s, u"/org/a11y/atspi/accessible/root"_s})) {
        if (BusQuestion::processOf(program.program).answer(bus()).toInt() == pid) {
            // A browser shows its pages only once somebody has asked for this.
            AtSpiCall::method(bus(), program, "Accessible.GetAttributes");
            return program;
        }
    }
    return {};
}

QList<AccessibleElement> AtSpiAccessibility::children(const AccessibleElement &element) const
{
    return AtSpiCall::method(bus(), element, "Accessible.GetChildren").elements();
}

QString AtSpiAccessibility::role(const AccessibleElement &element) const
{
    return ask(element, u"Accessible"_s, u"GetRoleName"_s).toString();
}

QString AtSpiAccessibility::name(const AccessibleElement &element) const
{
    return property(element, u"Accessible"_s, u"Name"_s).toString();
}

std::optional<int> AtSpiAccessibility::selectedChild(const AccessibleElement &element) const
{
    const auto selected = AtSpiCall::method(bus(), element, "Selection.GetSelectedChild", {0}).element();
    if (!selected)
        return {};
    const qsizetype index = children(element).indexOf(*selected);
    return index < 0 ? std::nullopt : std::optional(int(index));
}

bool AtSpiAccessibility::selectChild(const AccessibleElement &element, int index)
{
    return ask(element, u"Selection"_s, u"SelectChild"_s, {index}).toBool();
}

/// This switch starts no screen reader; that one has its own.
static QVariant askSwitch(const QString &method, const QVariantList &value = {})
{
    const QVariantList arguments = QVariantList{u"org.a11y.Status"_s, u"IsEnabled"_s} + value;
    return BusQuestion{
        u"org.a11y.Bus"_s, u"/org/a11y/bus"_s, u"org.freedesktop.DBus.Properties"_s, method, arguments, 2000}
        .answer(QDBusConnection::sessionBus());
}

void AtSpiAccessibility::switchOn() const
{
    std::call_once(m_switchedOn, [] { askSwitch(u"Set"_s, {QVariant::fromValue(QDBusVariant(true))}); });
    followFocus();
}

bool AtSpiAccessibility::isOn() const
{
    return askSwitch(u"Get"_s).toBool();
}

void AtSpiAccessibility::followFocusIfOn()
{
    m_start.start([this] {
        if (isOn())
            followFocus();
    });
}

void AtSpiAccessibility::followFocus() const
{
    std::call_once(m_following, [this] { m_focus.follow(bus()); });
}

std::optional<AccessibleElement> AtSpiAccessibility::focusedElement(int pid) const
{
    const auto program = application(pid);
    return program ? m_focus.within(bus(), *program) : std::nullopt;
}

/// The first action of a slider moves it, that of a row unfolds, opens or deselects it, and that of a GTK field is its
/// Return.
static bool isPress(const QString &action, const QString &role)
{
    if (Text::isAmong(role, {u"AXTextField", u"AXTextArea", u"AXIncrementor"}))
        return false;
    if (Text::isAmong(role, {u"AXCell", u"AXRow"}) && Text::isAmong(action, {u"activate", u"toggle"}))
        return false;
    return !Text::isAmong(action, {u"", u"setfocus", u"increase", u"decrease", u"edit", u"expand or contract"});
}

QList<AccessibleElement> AtSpiAccessibility::clicksFor(const AccessibleElement &element) const
{
    const AccessibleElement root{element.program, u"/org/a11y/atspi/accessible/root"_s};
    if (AtSpiCall::property(bus(), root, "Application.ToolkitName").value().toString() != "gtk"_L1) // up to GTK 3
        return {};
    const auto isOfMenu = [](const AccessibleDetails &control) {
        return control.role == "AXMenuItem"_L1 || control.role == "AXMenu"_L1;
    };
    QList<AccessibleElement> clicks{element};
    for (AccessibleDetails first = details({element}).constFirst(); !first.isShowing;
         first = details({clicks.constFirst()}).constFirst()) {
        const auto around = isOfMenu(first)
            ? AtSpiCall::property(bus(), clicks.constFirst(), "Accessible.Parent").element()
            : std::nullopt;
        if (!around || clicks.size() > deepestMenu)
            return {};
        clicks.prepend(*around);
    }
    return clicks;
}

std::optional<bool> AtSpiAccessibility::press(const AccessibleElement &element)
{
    if (!ask(element, u"Accessible"_s, u"GetInterfaces"_s).toStringList().contains("org.a11y.atspi.Action"_L1))
        return false;
    const AtSpiCall name = AtSpiCall::method(bus(), element, "Action.GetName", {0});
    if (!isPress(name.value().toString().toLower(), details({element}).constFirst().role))
        return false;
    const AtSpiCall pressing = AtSpiCall::method(bus(), element, "Action.DoAction", {0});
    if (!pressing.hasTimedOut())
        return pressing.value().toBool();
    // Questions are taken in turn. A program that answers the next one has begun, and shows a dialog that ends first.
    return AtSpiCall::method(bus(), element, "Accessible.GetRole").hasTimedOut() ? std::nullopt : std::optional(true);
}

bool AtSpiAccessibility::focus(const AccessibleElement &element)
{
    // GTK selects all of a field that takes the focus, even if it had it.
    return AtSpiCall::method(bus(), element, "Accessible.GetState").states().has(AtSpiStates::Focused)
        || ask(element, u"Component"_s, u"GrabFocus"_s).toBool();
}

QDBusConnection AtSpiAccessibility::bus() const
{
    const std::scoped_lock lock(m_joining);
    if (QDBusConnection joined(busName); joined.isConnected())
        return joined;
    QDBusConnection::disconnectFromBus(busName);
    const BusQuestion address{u"org.a11y.Bus"_s, u"/org/a11y/bus"_s, u"org.a11y.Bus"_s, u"GetAddress"_s};
    return QDBusConnection::connectToBus(address.answer(QDBusConnection::sessionBus()).toString(), busName);
}

QVariant AtSpiAccessibility::ask(const AccessibleElement &element, const QString &interface, const QString &method,
                                 const QVariantList &arguments) const
{
    return BusQuestion{element.program, element.path, "org.a11y.atspi."_L1 + interface, method, arguments}.answer(
        bus());
}

QVariant AtSpiAccessibility::property(const AccessibleElement &element, const QString &interface,
                                      const QString &name) const
{
    const QVariantList which{QString("org.a11y.atspi."_L1 + interface), name};
    return BusQuestion{element.program, element.path, u"org.freedesktop.DBus.Properties"_s, u"Get"_s, which}.answer(
        bus());
}
