/*
 * Keeps a ScreenLock in step with the desktop's screen saver, whichever of the known ones it is.
 * For each interface it subscribes to the signal and then asks once, so that a screen that is
 * already covered is noticed too. Both ways lead to activeChanged, which also remembers who
 * reported.
 */
#include "Platform/Linux/Desktop/ScreenSaverWatch.h"

#include "Platform/Facilities/ScreenLock.h"

#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>

using namespace Qt::StringLiterals;

constexpr struct
{
    // `name` is both the service and its interface; `path` is needed only for the question.
    QLatin1StringView name, path;
} screenSavers[] = {
    {"org.freedesktop.ScreenSaver"_L1, "/org/freedesktop/ScreenSaver"_L1},
    {"org.gnome.ScreenSaver"_L1, "/org/gnome/ScreenSaver"_L1},
    {"org.cinnamon.ScreenSaver"_L1, "/org/cinnamon/ScreenSaver"_L1},
    {"org.mate.ScreenSaver"_L1, "/org/mate/ScreenSaver"_L1},
    {"org.xfce.ScreenSaver"_L1, "/org/xfce/ScreenSaver"_L1},
};

ScreenSaverWatch::ScreenSaverWatch(ScreenLock &lock, QDBusConnection sessionBus) : QObject(&lock), m_lock(lock)
{
    m_locker.setConnection(sessionBus);
    m_locker.setWatchMode(QDBusServiceWatcher::WatchForUnregistration);
    connect(&m_locker, &QDBusServiceWatcher::serviceUnregistered, this, [this] { m_lock.setIsOn(false); });
    for (const auto &[name, path] : screenSavers) {
        // From any path, as KDE has two, and from any sender: for a named one Qt would ask the bus for its owner first.
        sessionBus.connect({}, {}, name, u"ActiveChanged"_s, this, SLOT(activeChanged(bool, QDBusMessage)));

        auto isActive = QDBusMessage::createMethodCall(name, path, name, u"GetActive"_s);
        isActive.setAutoStartService(false);
        const auto *answer = new QDBusPendingCallWatcher(sessionBus.asyncCall(isActive), this);
        connect(answer, &QDBusPendingCallWatcher::finished, this, [this](QDBusPendingCallWatcher *call) {
            // A no is left out: the answers come in any order, and one from an idle interface
            // would undo another's yes.
            if (const QDBusPendingReply<bool> reply = *call; reply.isValid() && reply.value())
                activeChanged(true, reply.reply());
            call->deleteLater();
        });
    }
}

void ScreenSaverWatch::activeChanged(bool isActive, const QDBusMessage &message)
{
    m_lock.setIsOn(isActive);
    // This is the sender's unique name on the bus, which vanishes with its connection. It replaces
    // the one watched before.
    m_locker.setWatchedServices({message.service()});
}

#include "moc_ScreenSaverWatch.cpp"
