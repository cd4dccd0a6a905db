#include "Platform/Linux/AtSpi/AtSpiAccessibility.h"

#include "Platform/Expression.h"
#include "Platform/Linux/AtSpi/AtSpiCall.h"
#include "Platform/Linux/BusQuestion.h"
#include "Platform/Log.h"
#include "Platform/Text.h"

#include <QAccessible>
#include <QDBusError>

#include <atomic>

using namespace Qt::StringLiterals;

constexpr auto busName = "a11y"_L1;
constexpr qsizetype deepestMenu = 5;

void AtSpiAccessibility::keepQtFromHanging()
{
    constexpr int limitMs = 1000;
    constexpr const char *alwaysOn = "QT_LINUX_ACCESSIBILITY_ALWAYS_ON";
    if (qEnvironmentVariableIsSet(alwaysOn))
        return; // then Qt doesn't ask
    auto question = QDBusMessage::createMethodCall(u"org.a11y.Bus"_s, u"/org/a11y/bus"_s,
                                                   u"org.freedesktop.DBus.Properties"_s, u"Get"_s);
    question.setArguments({u"org.a11y.Status"_s, u"IsEnabled"_s});
    question.setAutoStartService(false);
    const QDBusMessage answer = QDBusConnection::sessionBus().call(question, QDBus::Block, limitMs);
    if (QDBusError(answer).type() != QDBusError::NoReply)
        return;
    log(u"[Brillhaven] the accessibility service hangs: starting before it answers"_s);
    qputenv(alwaysOn, "1"); // then a screen reader finds the program as soon as the service answers again
    QAccessible::isActive(); // makes Qt read the variable now
    qunsetenv(alwaysOn);
}

AtSpiAccessibility::~AtSpiAccessibility()
{
    m_start.waitForDone();
    QDBusConnection::disconnectFromBus(busName);
}

std::optional<AccessibleElement> AtSpiAccessibility::application(int pid) const
{
    for (const auto &program : children({u"org.a11y.atspi.Registry"_s, u"/org/a11y/atspi/accessible/root"_s})) {
        if (BusQuestion::processOf(program.program).answer(bus()).toInt() == pid) {
            // A browser shows the content of its pages only after this question.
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

int AtSpiAccessibility::unmarkCells(const AccessibleElement &sheet)
{
    const int marked = AtSpiCall::property(bus(), sheet, "Selection.NSelectedChildren").value().toInt();
    if (marked > 0)
        ask(sheet, u"Selection"_s, u"ClearSelection"_s);
    return marked;
}

/// Reads or sets the desktop's switch by which programs show their controls. It starts no screen reader.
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

/// Whether an element's first action does what a click would. That of a slider moves it, that of a row unfolds, opens
/// or deselects it, and that of a field in GTK presses Return.
static bool isPress(const QString &action, const QString &role)
{
    if (Text::isAmong(role, {u"AXTextField", u"AXTextArea", u"AXIncrementor"}))
        return false;
    if (Text::isAmong(role, {u"AXCell", u"AXRow"}) && Text::isAmong(action, {u"activate", u"toggle"}))
        return false;
    if (role == "AXImage"_L1 && action == "open"_L1) // a file in a file manager, which a click only selects
        return false;
    return !Text::isAmong(action, {u"", u"setfocus", u"increase", u"decrease", u"edit", u"expand or contract"});
}

QList<AccessibleElement> AtSpiAccessibility::closedMenus(const AccessibleElement &element) const
{
    const auto isOfMenu = [](const AccessibleDetails &control) {
        return control.role == "AXMenuItem"_L1 || control.role == "AXMenu"_L1;
    };
    QList<AccessibleElement> closed;
    AccessibleElement inner = element;
    AccessibleDetails details = this->details({inner}).constFirst();
    while (isOfMenu(details) && !details.isShowing && closed.size() < deepestMenu) {
        const auto around = AtSpiCall::property(bus(), inner, "Accessible.Parent").element();
        if (!around)
            break;
        inner = *around;
        details = this->details({inner}).constFirst();
        if (isOfMenu(details))
            closed.prepend(inner);
    }
    return closed;
}

QString AtSpiAccessibility::ownAddress(const AccessibleElement &element) const
{
    const QString address =
        AtSpiCall::method(bus(), AtSpiCall::rootOf(element), "Application.GetApplicationBusAddress").value().toString();
    // A program in a container tells an address that is valid only there. Out here another program may have the same
    // one.
    static const Expression number(uR"(\d+$)");
    const int pid = BusQuestion::processOf(element.program).answer(bus()).toInt();
    return pid > 0 && number->match(address).captured().toInt() == pid ? address : QString();
}

bool AtSpiAccessibility::isSilencedByPress(const AccessibleElement &element) const
{
    const QString toolkit = AtSpiCall::toolkit(bus(), element).value().toString();
    if (toolkit == "Gecko"_L1) { // the button that chooses a file is one of these, and "Reply All ▾" opens its menu
        const AtSpiCall states = AtSpiCall::method(bus(), element, "Accessible.GetState");
        const AtSpiCall attributes = AtSpiCall::method(bus(), element, "Accessible.GetAttributes");
        return details({element}).constFirst().role == "AXButton"_L1
            && (states.states().has(AtSpiStates::HasPopup) || attributes.attributes().value(u"tag"_s) == "input"_L1);
    }
    if (toolkit == "GTK"_L1) // from GTK 4 on, a list's row and its text only say that they were pressed
        return Text::isAmong(details({element}).constFirst().role, {u"AXRow", u"AXStaticText"});
    return toolkit == "gtk"_L1 && ownAddress(element).isEmpty(); // up to GTK 3
}

bool AtSpiAccessibility::isOfLibreOffice(const AccessibleElement &element) const
{
    return name(AtSpiCall::rootOf(element)).startsWith("soffice"_L1); // its toolkit is GTK on some desktops
}

/// A connection to one program. If a call opens a dialog, some programs answer nothing more on the same connection
/// until the dialog is closed. So each press gets its own.
class AtSpiAccessibility::OwnLine
{
public:
    explicit OwnLine(const QString &address)
        : m_name(u"a11y-%1"_s.arg(++count)), m_bus(QDBusConnection::connectToPeer(address, m_name))
    {
    }
    ~OwnLine() { QDBusConnection::disconnectFromPeer(m_name); }
    Q_DISABLE_COPY_MOVE(OwnLine)

    const QDBusConnection &bus() const { return m_bus; }
    /// Whether the program has come back from all that was asked on it.
    bool isFree()
    {
        if (!m_end)
            m_end =
                m_bus.asyncCall(QDBusMessage::createMethodCall({}, u"/"_s, u"org.freedesktop.DBus.Peer"_s, u"Ping"_s),
                                std::numeric_limits<int>::max());
        return m_end->isFinished();
    }

private:
    static inline std::atomic<int> count = 0;
    const QString m_name;
    const QDBusConnection m_bus;
    std::optional<QDBusPendingCall> m_end;
};

std::optional<bool> AtSpiAccessibility::press(const AccessibleElement &element)
{
    if (!ask(element, u"Accessible"_s, u"GetInterfaces"_s).toStringList().contains("org.a11y.atspi.Action"_L1))
        return false;
    const AtSpiCall name = AtSpiCall::method(bus(), element, "Action.GetName", {0});
    if (!isPress(name.value().toString().toLower(), details({element}).constFirst().role))
        return false;

    const QString address = ownAddress(element);
    const auto line = address.isEmpty() ? nullptr : std::make_shared<OwnLine>(address);
    const AtSpiCall pressing = line && line->bus().isConnected()
        ? AtSpiCall::method(line->bus(), {{}, element.path}, "Action.DoAction", {0})
        : AtSpiCall::method(bus(), element, "Action.DoAction", {0});
    if (line) { // LibreOffice hangs at the user's next key if it ends while a question such as "Overwrite?" is open
        const std::scoped_lock lock(m_joining);
        m_lines.removeIf([](const auto &former) { return former->isFree(); });
        m_lines << line;
    }
    if (!pressing.hasTimedOut())
        return pressing.value().toBool();
    // If the program answers other questions, the press has worked, and has opened a dialog that must be closed first.
    return AtSpiCall::method(bus(), element, "Accessible.GetRole").hasTimedOut() ? std::nullopt : std::optional(true);
}

bool AtSpiAccessibility::focus(const AccessibleElement &element)
{
    // GTK selects all text of a field that is given the focus, even if it has it already.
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
