/*
 * Sends D-Bus calls to accessible elements and turns the answers into plain types. Constructing a
 * call sends it at once without blocking; only the reading methods wait, so a caller can start
 * several calls and have them run side by side before it reads the first. The typed readers all go
 * through value() and check the answer's D-Bus signature before they unpack it. A failed call or
 * an answer of another type therefore gives an empty result.
 */
#include "Platform/Linux/AtSpi/AtSpiCall.h"

#include <QDBusArgument>
#include <QDBusMessage>

using namespace Qt::StringLiterals;

// In milliseconds, for each call on its own: a program that hangs holds up a reader for about this
// long, then the call ends in an error.
constexpr int limitMs = 500;

static QDBusMessage message(const AccessibleElement &element, const QString &interface, const QString &method,
                            const QVariantList &arguments)
{
    auto call = QDBusMessage::createMethodCall(element.program, element.path, interface, method);
    call.setArguments(arguments);
    return call;
}

// Splits at the first dot: "Text.GetText" becomes the interface "org.a11y.atspi.Text" and the name
// "GetText".
static std::pair<QString, QString> interfaceAndName(const char *member)
{
    const QString whole = QString::fromLatin1(member);
    return {"org.a11y.atspi."_L1 + whole.section(u'.', 0, 0), whole.section(u'.', 1)};
}

/// Checks the type of an answer: reading one of another type would end this program.
static bool hasSignature(const QVariant &answer, QLatin1StringView signature)
{
    // The invalid QVariant that value() gives after an error fails the first test, so the readers
    // need no error check of their own.
    return answer.canConvert<QDBusArgument>() && answer.value<QDBusArgument>().currentSignature() == signature;
}

// Reads one "(so)" structure and moves the argument on past it, which is what lets the loops below
// reach their end. The signature must have been checked before.
static AccessibleElement readElement(const QDBusArgument &from)
{
    QString program;
    QDBusObjectPath path;
    from.beginStructure();
    from >> program >> path;
    from.endStructure();
    return {program, path.path()};
}

AtSpiCall::AtSpiCall(const QDBusConnection &bus, const AccessibleElement &element, const QString &interface,
                     const QString &method, const QVariantList &arguments)
    : m_call(bus.asyncCall(message(element, interface, method, arguments), limitMs))
{
}

AtSpiCall AtSpiCall::method(const QDBusConnection &bus, const AccessibleElement &element, const char *member,
                            const QVariantList &arguments)
{
    const auto [interface, name] = interfaceAndName(member);
    return {bus, element, interface, name, arguments};
}

AtSpiCall AtSpiCall::property(const QDBusConnection &bus, const AccessibleElement &element, const char *member)
{
    const auto [interface, name] = interfaceAndName(member);
    return {bus, element, u"org.freedesktop.DBus.Properties"_s, u"Get"_s, {interface, name}};
}

AtSpiCall AtSpiCall::toolkit(const QDBusConnection &bus, const AccessibleElement &element)
{
    return property(bus, rootOf(element), "Application.ToolkitName");
}

AccessibleElement AtSpiCall::rootOf(const AccessibleElement &element)
{
    return {element.program, u"/org/a11y/atspi/accessible/root"_s};
}

// Blocks until the answer or an error is there. An index beyond the answer's arguments gives an
// invalid QVariant, as an error does.
QVariant AtSpiCall::value(int index) const
{
    m_call.waitForFinished();
    const QVariant value = m_call.isError() ? QVariant() : m_call.reply().arguments().value(index);
    // Properties.Get wraps its result in a D-Bus variant; unwrapping it here lets properties and
    // methods be read alike.
    return value.metaType() == QMetaType::fromType<QDBusVariant>() ? value.value<QDBusVariant>().variant() : value;
}

bool AtSpiCall::hasTimedOut() const
{
    m_call.waitForFinished();
    // Without a reply it stays open whether the program acted, so writers report Written::Unknown.
    // Other errors give false here and an invalid value().
    return m_call.error().type() == QDBusError::NoReply;
}

std::optional<AccessibleElement> AtSpiCall::element() const
{
    const QVariant answer = value();
    if (!hasSignature(answer, "(so)"_L1))
        return {};
    const AccessibleElement found = readElement(answer.value<QDBusArgument>());
    // AT-SPI names this path where there is no element, for instance no parent.
    return found.path == "/org/a11y/atspi/null"_L1 ? std::nullopt : std::optional(found);
}

QList<AccessibleElement> AtSpiCall::elements() const
{
    const QVariant answer = value();
    if (!hasSignature(answer, "a(so)"_L1))
        return {};
    const auto list = answer.value<QDBusArgument>();
    QList<AccessibleElement> found;
    list.beginArray();
    while (!list.atEnd())
        found << readElement(list);
    list.endArray();
    return found;
}

AtSpiStates AtSpiCall::states() const
{
    const QVariant answer = value();
    const auto words = hasSignature(answer, "au"_L1) ? qdbus_cast<QList<uint>>(answer) : QList<uint>();
    // The low word comes first: {5, 1} gives 0x100000005. The cast must precede the shift, as
    // shifting a 32-bit number by 32 is undefined. Missing words count as 0.
    return {quint64(words.value(1)) << 32 | words.value(0)};
}

QRect AtSpiCall::rectangle() const
{
    const QVariant answer = value();
    if (!hasSignature(answer, "(iiii)"_L1))
        return {};
    const auto from = answer.value<QDBusArgument>();
    int x = 0, y = 0, width = 0, height = 0;
    from.beginStructure();
    from >> x >> y >> width >> height;
    from.endStructure();
    // GTK gives the lowest possible number as the place of what is scrolled out of view.
    const auto tame = [](int number) { return std::clamp(number, -1'000'000, 1'000'000); };
    // The bounds leave room for sums such as x + width, which could overflow an int at its limits.
    return {tame(x), tame(y), tame(width), tame(height)};
}

QMap<QString, QString> AtSpiCall::attributes() const
{
    const QVariant answer = value();
    return hasSignature(answer, "a{ss}"_L1) ? qdbus_cast<QMap<QString, QString>>(answer) : QMap<QString, QString>();
}

std::optional<AccessibleElement> AtSpiCall::related(Relation wanted) const
{
    const QVariant answer = value();
    if (!hasSignature(answer, "a(ua(so))"_L1))
        return {};
    const auto list = answer.value<QDBusArgument>();
    std::optional<AccessibleElement> found;
    list.beginArray();
    while (!list.atEnd()) {
        uint relation = 0;
        list.beginStructure();
        list >> relation;
        list.beginArray();
        while (!list.atEnd()) {
            const AccessibleElement target = readElement(list);
            // The first match wins, but reading goes on, since each array and structure must be
            // read through before it is closed.
            if (relation == wanted && !found)
                found = target;
        }
        list.endArray();
        list.endStructure();
    }
    list.endArray();
    return found;
}
