/*
 * Asks the tray's service for a property without blocking and emits ready once it answers,
 * whatever the value is. The question is put at once, again when the service appears, and again
 * after ten seconds. From then on an error such as a missing service counts as an answer too.
 */
#include "Platform/Linux/Desktop/TrayPanel.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusServiceWatcher>
#include <QTimer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static const QString name = u"org.kde.StatusNotifierWatcher"_s;

TrayPanel::TrayPanel(QObject *parent) : QObject(parent)
{
    const QDBusConnection bus = QDBusConnection::sessionBus();
    if (!bus.isConnected()) {
        // Put off until the event loop runs, as nobody can be connected to the signal while the
        // constructor is at work.
        QTimer::singleShot(0, this, &TrayPanel::ready);
        return;
    }
    const auto *arrival = new QDBusServiceWatcher(name, bus, QDBusServiceWatcher::WatchForRegistration, this);
    connect(arrival, &QDBusServiceWatcher::serviceRegistered, this, &TrayPanel::ask);
    QTimer::singleShot(10s, this, [this] {
        m_isLate = true;
        ask();
    });
    ask();
}

void TrayPanel::ask()
{
    auto question = QDBusMessage::createMethodCall(name, u"/StatusNotifierWatcher"_s,
                                                   u"org.freedesktop.DBus.Properties"_s, u"Get"_s);
    question.setArguments({name, u"IsStatusNotifierHostRegistered"_s});
    question.setAutoStartService(false);
    const auto *watcher = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(question), this);
    connect(watcher, &QDBusPendingCallWatcher::finished, this, [this](QDBusPendingCallWatcher *call) {
        call->deleteLater();
        // A time-out suggests a hung panel, so even a late one is asked again instead of being
        // reported as ready.
        if (call->error().type() == QDBusError::NoReply)
            ask();
        else if (!call->isError() || m_isLate)
            Q_EMIT ready();
    });
}

#include "moc_TrayPanel.cpp"
