#pragma once

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>

/// A D-Bus call that waits for its answer. Never on the main thread.
struct BusQuestion
{
    QString service, path, interface, method;
    QVariantList arguments = {};
    int limitMs = 500;

    static BusQuestion processOf(const QString &service)
    {
        const QString bus = QStringLiteral("org.freedesktop.DBus");
        return {bus, QStringLiteral("/"), bus, QStringLiteral("GetConnectionUnixProcessID"), {service}};
    }

    QDBusMessage reply(const QDBusConnection &bus) const
    {
        auto call = QDBusMessage::createMethodCall(service, path, interface, method);
        call.setArguments(arguments);
        return bus.call(call, QDBus::Block, limitMs);
    }

    /// The first value of the reply; invalid after an error.
    QVariant answer(const QDBusConnection &bus) const
    {
        const QDBusMessage message = reply(bus);
        const QVariant value = message.type() == QDBusMessage::ReplyMessage ? message.arguments().value(0) : QVariant();
        return value.metaType() == QMetaType::fromType<QDBusVariant>() ? value.value<QDBusVariant>().variant() : value;
    }
};
