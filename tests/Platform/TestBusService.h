#pragma once

#include <QtDBus/QDBusConnection>
#include <QtDBus/QDBusMessage>
#include <QtDBus/QDBusVirtualObject>

#include <gtest/gtest.h>

/// Another program on the session bus. Its one object lies at the path that its name spells, unless one is given.
class TestBusService : public QDBusVirtualObject
{
public:
    explicit TestBusService(const QString &name, const QString &path = {})
        : m_path(path.isEmpty() ? u'/' + QString(name).replace(u'.', u'/') : path),
          m_name(name),
          m_bus(QDBusConnection::connectToBus(QDBusConnection::SessionBus, name))
    {
        EXPECT_TRUE(m_bus.registerVirtualObject(m_path, this) && m_bus.registerService(name));
    }
    ~TestBusService() override
    {
        m_bus.unregisterService(m_name);
        m_bus.unregisterObject(m_path);
        QDBusConnection::disconnectFromBus(m_name);
    }

    void announce(const QString &interface, const QString &signal, const QVariantList &arguments)
    {
        auto message = QDBusMessage::createSignal(m_path, interface, signal);
        message.setArguments(arguments);
        m_bus.send(message);
    }

private:
    virtual QDBusMessage answer(const QDBusMessage &call) { return call.createReply(); }

    QString introspect(const QString &) const override { return {}; }
    bool handleMessage(const QDBusMessage &call, const QDBusConnection &bus) override { return bus.send(answer(call)); }

    const QString m_path;
    const QString m_name;
    QDBusConnection m_bus;
};
