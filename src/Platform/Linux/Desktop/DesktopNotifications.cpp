/*
 * Shows notifications through the desktop's notification server on the session bus. `show` asks
 * what the server can do, then `send` passes the notification on, and the server's answer brings
 * the number under which `m_shown` keeps it. Until that answer, `m_unnumbered` marks the
 * identifier as under way and holds back a newer notification with the same one. The server's
 * signals name only the number, so clicks and closings are matched through `m_shown`, and an entry
 * leaves it before anything else is told of that.
 */
#include "Platform/Linux/Desktop/DesktopNotifications.h"

#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Platform.h"
#include "Platform/UnseenText.h"

#include <QDBusConnection>
#include <QDBusPendingReply>
#include <QGuiApplication>

using namespace Qt::StringLiterals;

constexpr auto service = "org.freedesktop.Notifications"_L1;
constexpr auto path = "/org/freedesktop/Notifications"_L1;
constexpr auto xfceSettings = "org.xfce.Xfconf"_L1;
constexpr auto gnomeIdleMonitor = "org.gnome.Mutter.IdleMonitor"_L1;
constexpr auto gnomeIdleMonitorPath = "/org/gnome/Mutter/IdleMonitor/Core"_L1;
constexpr auto defaultAction = "default"_L1;
constexpr qsizetype mostRemembered = 200; // some servers never tell that a notification has closed

static QDBusPendingCall ask(const QString &method, const QVariantList &arguments = {})
{
    auto call = QDBusMessage::createMethodCall(service, path, service, method);
    call.setArguments(arguments);
    return QDBusConnection::sessionBus().asyncCall(call);
}

static QVariantList notifyArguments(const Notification &notification, uint replaced, const QString &icon,
                                    const QStringList &capabilities)
{
    const QString text = UnseenText::removed(notification.body, UnseenText::Lines::Several);
    // A server that reads markup would take "a < b" for the start of a tag; one that doesn't would
    // show the escapes as they are.
    const QString body = capabilities.contains("body-markup"_L1) ? text.toHtmlEscaped() : text;
    // A timer is clicked to be gone. All else leads to an agent, or to its words in the chat.
    const bool isOnlyRead = notification.isLasting && notification.userInfo.isEmpty();
    // Actions come in pairs of key and label, and "default" stands for a click on the notification
    // itself.
    const QStringList actions = isOnlyRead ? QStringList() : QStringList{defaultAction, u"Open"_s};
    const QVariantMap hints{{u"sound-name"_s, u"message-new-instant"_s},
                            {u"desktop-entry"_s, QGuiApplication::desktopFileName()}};
    constexpr int usualDuration = -1, noEnd = 0;
    return {u"Brillhaven"_s,
            replaced,
            icon,
            UnseenText::removed(notification.title),
            body,
            actions,
            hints,
            notification.isLasting ? noEnd : usualDuration};
}

void DesktopNotifications::show(const Notification &notification)
{
    // Subscribing happens once, with the first notification; a second time would make each signal
    // arrive twice.
    if (!std::exchange(m_isListening, true)) {
        QDBusConnection bus = QDBusConnection::sessionBus();
        bus.connect(service, path, service, u"ActionInvoked"_s, this, SLOT(actionInvoked(uint, QString)));
        bus.connect(service, path, service, u"NotificationClosed"_s, this, SLOT(closed(uint, uint)));
        qRegisterMetaType<QDBusVariant>(); // the slot's types are looked up by name
        bus.connect(xfceSettings, u"/org/xfce/Xfconf"_s, xfceSettings, u"PropertyChanged"_s, this,
                    SLOT(xfceChanged(QString, QString, QDBusVariant)));
        bus.connect(gnomeIdleMonitor, gnomeIdleMonitorPath, gnomeIdleMonitor, u"WatchFired"_s, this, SLOT(noteUser()));
        m_newServer.setConnection(bus);
        m_newServer.setWatchMode(QDBusServiceWatcher::WatchForRegistration);
        m_newServer.addWatchedService(service);
        connect(&m_newServer, &QDBusServiceWatcher::serviceRegistered, this, [this] {
            m_shown.clear(); // the last server took its notifications with it
            showUnseen();
        });
        connect(&ScreenLock::shared(), &ScreenLock::changed, this, [this] {
            // The list is a copy, because taking out the words may change `m_shown` during the
            // loop.
            for (const Notification &notification : QList(m_shown.values()))
                hideWords(notification);
        });
    }
    // Under Wayland keys in other programs aren't heard, and only this tells that the user is there.
    if (notification.isLasting)
        QDBusConnection::sessionBus().asyncCall(QDBusMessage::createMethodCall(
            gnomeIdleMonitor, gnomeIdleMonitorPath, gnomeIdleMonitor, u"AddUserActiveWatch"_s));
    // Asked anew for each notification, since another server may have taken over in the meantime.
    // An error here means that nobody can show it.
    whenAnswered(ask(u"GetCapabilities"_s), [this, notification](const QDBusPendingReply<QStringList> &capabilities) {
        if (capabilities.isError())
            noteUndelivered(notification);
        else
            send(notification, capabilities.value());
    });
}

/// Takes the text out of a banner that was shown before the screen was locked: the desktop may show it above the
/// locker.
void DesktopNotifications::hideWords(const Notification &notification)
{
    // Without a body there is nothing to hide, so a notification that has lost its words is not
    // treated again.
    if (ScreenLock::shared().isOn() && !m_keepsUnread && !notification.body.isEmpty())
        takeWordsFrom(notification);
}

void DesktopNotifications::withdraw(const QString &identifier)
{
    if (const uint number = numberOf(identifier)) {
        // Removed before the server is asked, so that its signal about the closing finds nothing
        // and is not taken for the user's doing.
        m_shown.remove(number);
        ask(u"CloseNotification"_s, {number});
    }
}

// Sends one notification per identifier at a time, because a newer one can replace the older only
// once that has its number. If A1, A2 and A3 come quickly, A1 is sent, A2 waits and A3 takes its
// place; when A1 gets number 7, A3 is sent to replace 7.
void DesktopNotifications::send(const Notification &notification, const QStringList &capabilities)
{
    m_keepsUnread = capabilities.contains("persistence"_L1);
    const QString identifier = notification.identifier;
    if (const auto next = m_unnumbered.find(identifier); next != m_unnumbered.end()) {
        *next = notification;
        return;
    }
    // An entry without a value says that a call is under way and nothing waits behind it.
    m_unnumbered.insert(identifier, std::nullopt);
    const QVariantList arguments = notifyArguments(notification, numberOf(identifier), m_icon, capabilities);
    whenAnswered(ask(u"Notify"_s, arguments), [=, this](const QDBusPendingReply<uint> &number) {
        // Taking the mark away must come before the `send` below, which would otherwise only put
        // the notification back to wait.
        const std::optional<Notification> next = m_unnumbered.take(identifier);
        if (number.isError())
            return noteUndelivered(next.value_or(notification));
        m_shown.insert(number.value(), notification);
        // Normally the lowest number is the oldest and goes. But if the server has just given 5
        // while 900 is still remembered, 900 goes.
        if (m_shown.size() > mostRemembered) // a higher number than the newest is one of an earlier server
            m_shown.remove(m_shown.lastKey() > number.value() ? m_shown.lastKey() : m_shown.firstKey());
        if (next)
            send(*next, capabilities);
        else
            hideWords(notification); // the screen may have been locked meanwhile
    });
}

// The watcher belongs to this object, so `handle`, which may use it, is not called once it is
// gone.
void DesktopNotifications::whenAnswered(const QDBusPendingCall &call,
                                        std::function<void(const QDBusPendingCall &)> handle)
{
    auto *watcher = new QDBusPendingCallWatcher(call, this);
    connect(watcher, &QDBusPendingCallWatcher::finished, this, [watcher, handle = std::move(handle)] {
        watcher->deleteLater();
        handle(*watcher);
    });
}

// Zero means none, both to `withdraw` and to the server, which then shows a new notification. An
// empty identifier matches nothing, so that notifications without one do not replace each other.
uint DesktopNotifications::numberOf(const QString &identifier) const
{
    const auto shown = std::ranges::find(m_shown, identifier, &Notification::identifier);
    return identifier.isEmpty() || shown == m_shown.end() ? 0 : shown.key();
}

void DesktopNotifications::actionInvoked(uint number, const QString &action)
{
    if (action != defaultAction || !m_shown.contains(number)) // the server tells of other programs' notifications too
        return;
    // Taken out first, so that `closed` ignores the signal that may follow a click.
    const Notification notification = m_shown.take(number);
    noteUser();
    noteGone(notification);
    Q_EMIT clicked(notification);
}

void DesktopNotifications::closed(uint number, uint reason)
{
    constexpr uint expired = 1, dismissed = 2;
    if (!m_shown.contains(number))
        return;
    if (reason == dismissed)
        noteUser();
    const Notification notification = m_shown.take(number);
    // Numbers rise, so a higher one is newer. If 4 to 7 are shown and the server lets 4 expire
    // although it should last, it was pushed out rather than read, and is shown again.
    const bool hasNewer = !m_shown.isEmpty() && m_shown.lastKey() > number;
    if (reason == expired && notification.isLasting && m_keepsUnread && hasNewer)
        showUnseenAnew(); // GNOME keeps only the newest three of a program
    else
        noteGone(notification);
}

/// Xfce drops what comes during "do not disturb", so it is shown afterwards.
void DesktopNotifications::xfceChanged(const QString &channel, const QString &property, const QDBusVariant &value)
{
    // Only the end of "do not disturb" matters, when the value turns false.
    if (channel == "xfce4-notifyd"_L1 && property == "/do-not-disturb"_L1 && !value.variant().toBool())
        showUnseenAnew();
}

#include "moc_DesktopNotifications.cpp"
