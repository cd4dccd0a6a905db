#include "Platform/Linux/Desktop/SessionLockHint.h"

#include "Platform/Facilities/ScreenLock.h"

#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>

using namespace Qt::StringLiterals;

constexpr auto properties = "org.freedesktop.DBus.Properties"_L1;
constexpr auto session = "org.freedesktop.login1.Session"_L1;

SessionLockHint::SessionLockHint(ScreenLock &lock, QDBusConnection systemBus)
    : QObject(&lock), m_lock(lock), m_bus(std::move(systemBus))
{
    // From any sender: for a named one Qt would ask the bus for its owner, and the launch would wait.
    m_bus.connect({}, {}, properties, u"PropertiesChanged"_s, {session}, {}, this, SLOT(read()));
    read();
}

/// Other users may be logged in too: "auto" is the session that Brillhaven runs in.
void SessionLockHint::read()
{
    auto question = QDBusMessage::createMethodCall(u"org.freedesktop.login1"_s,
                                                   u"/org/freedesktop/login1/session/auto"_s, properties, u"Get"_s);
    question.setArguments({QString(session), u"LockedHint"_s});
    question.setAutoStartService(false);
    const auto *watcher = new QDBusPendingCallWatcher(m_bus.asyncCall(question), this);
    connect(watcher, &QDBusPendingCallWatcher::finished, this, [this](QDBusPendingCallWatcher *call) {
        if (const QDBusPendingReply<QDBusVariant> reply = *call; reply.isValid())
            m_lock.setIsOn(reply.value().variant().toBool(), ScreenLock::Session);
        call->deleteLater();
    });
}

#include "moc_SessionLockHint.cpp"
