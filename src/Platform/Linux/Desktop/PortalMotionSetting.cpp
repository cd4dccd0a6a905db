#include "Platform/Linux/Desktop/PortalMotionSetting.h"

#include "Platform/Facilities/ReducedMotion.h"

#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>

using namespace Qt::StringLiterals;

constexpr auto portalPath = "/org/freedesktop/portal/desktop"_L1;
constexpr auto settingsInterface = "org.freedesktop.portal.Settings"_L1;
constexpr auto animationsGroup = "org.gnome.desktop.interface"_L1;
constexpr auto animationsKey = "enable-animations"_L1;

PortalMotionSetting::PortalMotionSetting(ReducedMotion &motion, QDBusConnection sessionBus)
    : QObject(&motion), m_motion(motion)
{
    qRegisterMetaType<QDBusVariant>(); // the slot's types are looked up by name
    // Without the sender's name, whose owner the bus would be asked for while the launch waits.
    sessionBus.connect({}, portalPath, settingsInterface, u"SettingChanged"_s, this,
                       SLOT(settingChanged(QString, QString, QDBusVariant)));

    auto read =
        QDBusMessage::createMethodCall(u"org.freedesktop.portal.Desktop"_s, portalPath, settingsInterface, u"Read"_s);
    read.setArguments({QString(animationsGroup), QString(animationsKey)});
    read.setAutoStartService(false);
    const auto *watcher = new QDBusPendingCallWatcher(sessionBus.asyncCall(read), this);
    connect(watcher, &QDBusPendingCallWatcher::finished, this, [this](QDBusPendingCallWatcher *call) {
        if (const QDBusPendingReply<QDBusVariant> reply = *call; reply.isValid())
            settingChanged(animationsGroup, animationsKey, reply.value());
        call->deleteLater();
    });
}

void PortalMotionSetting::settingChanged(const QString &group, const QString &key, const QDBusVariant &value)
{
    const QVariant inner = value.variant();
    if (inner.metaType() == QMetaType::fromType<QDBusVariant>()) // "Read" wraps its answer twice
        settingChanged(group, key, inner.value<QDBusVariant>());
    else if (group == animationsGroup && key == animationsKey && inner.typeId() == QMetaType::Bool)
        m_motion.setIsOn(!inner.toBool());
}

#include "moc_PortalMotionSetting.cpp"
