#pragma once

#include <QtDBus/QDBusConnection>
#include <QtDBus/QDBusVariant>
#include <QObject>

class ReducedMotion;

/// Follows the switch for animations in the desktop portal's settings.
class PortalMotionSetting : public QObject
{
    Q_OBJECT

public:
    /// Becomes a child of `motion`.
    PortalMotionSetting(ReducedMotion &motion, QDBusConnection sessionBus);

private:
    void read();
    Q_SLOT void settingChanged(const QString &group, const QString &key, const QDBusVariant &value);

    ReducedMotion &m_motion;
    QDBusConnection m_bus;
};
