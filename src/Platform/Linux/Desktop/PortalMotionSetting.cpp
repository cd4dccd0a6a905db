/*
 * Carries the desktop's animation switch over D-Bus into ReducedMotion, which means the opposite.
 * The constructor subscribes to changes, then asks for the present value, and it asks again when
 * the portal's name appears on the bus. Signals and answers both end in settingChanged, which
 * unwraps the value and drops other settings.
 */
#include "Platform/Linux/Desktop/PortalMotionSetting.h"

#include "Platform/Facilities/ReducedMotion.h"

#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QDBusServiceWatcher>

using namespace Qt::StringLiterals;

constexpr auto portal = "org.freedesktop.portal.Desktop"_L1;
constexpr auto portalPath = "/org/freedesktop/portal/desktop"_L1;
constexpr auto settingsInterface = "org.freedesktop.portal.Settings"_L1;
constexpr auto animationsGroup = "org.gnome.desktop.interface"_L1;
constexpr auto animationsKey = "enable-animations"_L1;

PortalMotionSetting::PortalMotionSetting(ReducedMotion &motion, QDBusConnection sessionBus)
    : QObject(&motion), m_motion(motion), m_bus(std::move(sessionBus))
{
    qRegisterMetaType<QDBusVariant>(); // the slot's types are looked up by name
    // From any sender: for a named one Qt would ask the bus for its owner, and the launch would wait.
    m_bus.connect({}, portalPath, settingsInterface, u"SettingChanged"_s, this,
                  SLOT(settingChanged(QString, QString, QDBusVariant)));

    // Early in a session the portal may not run yet.
    const auto *arrival = new QDBusServiceWatcher(portal, m_bus, QDBusServiceWatcher::WatchForRegistration, this);
    connect(arrival, &QDBusServiceWatcher::serviceRegistered, this, &PortalMotionSetting::read);
    // Asked after subscribing, so that a change between the two isn't missed.
    read();
}

void PortalMotionSetting::read()
{
    auto question = QDBusMessage::createMethodCall(portal, portalPath, settingsInterface, u"Read"_s);
    question.setArguments({QString(animationsGroup), QString(animationsKey)});
    // A portal that isn't running is not started for this: the call fails, the setting stays as it
    // was, and `arrival` asks later.
    question.setAutoStartService(false);
    const auto *watcher = new QDBusPendingCallWatcher(m_bus.asyncCall(question), this);
    connect(watcher, &QDBusPendingCallWatcher::finished, this, [this](QDBusPendingCallWatcher *call) {
        if (const QDBusPendingReply<QDBusVariant> reply = *call; reply.isValid())
            settingChanged(animationsGroup, animationsKey, reply.value());
        call->deleteLater();
    });
}

// If animations are switched off, the signal brings false and reduced motion goes on. From "Read"
// the same false comes in one more wrapper, which the call to itself takes off. A value that isn't
// a boolean changes nothing.
void PortalMotionSetting::settingChanged(const QString &group, const QString &key, const QDBusVariant &value)
{
    const QVariant inner = value.variant();
    if (inner.metaType() == QMetaType::fromType<QDBusVariant>()) // "Read" wraps its answer twice
        settingChanged(group, key, inner.value<QDBusVariant>());
    else if (group == animationsGroup && key == animationsKey && inner.typeId() == QMetaType::Bool)
        m_motion.setIsOn(!inner.toBool());
}

#include "moc_PortalMotionSetting.cpp"
