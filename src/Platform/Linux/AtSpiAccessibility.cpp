#include "Platform/Linux/AtSpiAccessibility.h"

#include "Platform/Linux/BusQuestion.h"

#include <QDBusArgument>

using namespace Qt::StringLiterals;

constexpr auto busName = "a11y"_L1;

static const QDBusArgument &operator>>(const QDBusArgument &from, AccessibleElement &element)
{
    QDBusObjectPath path;
    from.beginStructure();
    from >> element.program >> path;
    from.endStructure();
    element.path = path.path();
    return from;
}

/// Reading what another program sent as something else would end this one.
static bool hasSignature(const QVariant &answer, QLatin1StringView signature)
{
    return answer.canConvert<QDBusArgument>() && answer.value<QDBusArgument>().currentSignature() == signature;
}

AtSpiAccessibility::~AtSpiAccessibility()
{
    QDBusConnection::disconnectFromBus(busName);
}

std::optional<AccessibleElement> AtSpiAccessibility::application(int pid) const
{
    for (const auto &program : children({u"org.a11y.atspi.Registry"_s, u"/org/a11y/atspi/accessible/root"_s})) {
        if (BusQuestion::processOf(program.program).answer(bus()).toInt() == pid)
            return program;
    }
    return {};
}

QList<AccessibleElement> AtSpiAccessibility::children(const AccessibleElement &element) const
{
    const QVariant answer = ask(element, u"Accessible"_s, u"GetChildren"_s);
    if (!hasSignature(answer, "a(so)"_L1))
        return {};
    const auto list = answer.value<QDBusArgument>();
    QList<AccessibleElement> children;
    list.beginArray();
    while (!list.atEnd())
        list >> children.emplace_back();
    list.endArray();
    return children;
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
    const QVariant answer = ask(element, u"Selection"_s, u"GetSelectedChild"_s, {0});
    if (!hasSignature(answer, "(so)"_L1))
        return {};
    AccessibleElement selected;
    answer.value<QDBusArgument>() >> selected;
    const qsizetype index = children(element).indexOf(selected);
    return index < 0 ? std::nullopt : std::optional(int(index));
}

bool AtSpiAccessibility::selectChild(const AccessibleElement &element, int index)
{
    return ask(element, u"Selection"_s, u"SelectChild"_s, {index}).toBool();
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
