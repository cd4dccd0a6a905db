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
constexpr auto defaultAction = "default"_L1;
constexpr qsizetype mostRemembered = 200; // a server may keep them all, or end without closing them

static QDBusPendingCall ask(const QString &method, const QVariantList &arguments = {})
{
    auto call = QDBusMessage::createMethodCall(service, path, service, method);
    call.setArguments(arguments);
    return QDBusConnection::sessionBus().asyncCall(call);
}

/// With its time if it had to wait for the screen to be unlocked.
static QString titleOf(const Notification &notification)
{
    const QString title = UnseenText::removed(notification.title);
    const QDateTime moment = notification.moment.toLocalTime(), now = Platform::current().clock->now().toLocalTime();
    if (moment.secsTo(now) < 60)
        return title;
    return title + moment.toString(moment.date() == now.date() ? u" · HH:mm"_s : u" · dddd, HH:mm"_s);
}

static QVariantList notifyArguments(const Notification &notification, uint replaced, const QString &icon,
                                    const QStringList &capabilities)
{
    const QString text = UnseenText::removed(notification.body, UnseenText::Lines::Several);
    const QString body = capabilities.contains("body-markup"_L1) ? text.toHtmlEscaped() : text;
    const QStringList actions = notification.userInfo.isEmpty()
        ? QStringList()
        : QStringList{defaultAction, u"Open"_s}; // a timer leads nowhere
    const QVariantMap hints{{u"sound-name"_s, u"message-new-instant"_s},
                            {u"desktop-entry"_s, QGuiApplication::desktopFileName()}};
    constexpr int usualDuration = -1, noEnd = 0;
    return {u"Brillhaven"_s,
            replaced,
            icon,
            titleOf(notification),
            body,
            actions,
            hints,
            notification.isLasting ? noEnd : usualDuration};
}

void DesktopNotifications::show(const Notification &notification)
{
    if (!std::exchange(m_isListening, true)) {
        QDBusConnection bus = QDBusConnection::sessionBus();
        bus.connect(service, path, service, u"ActionInvoked"_s, this, SLOT(actionInvoked(uint, QString)));
        bus.connect(service, path, service, u"NotificationClosed"_s, this, SLOT(closed(uint)));
        connect(&ScreenLock::shared(), &ScreenLock::changed, this, [this] {
            for (const Notification &notification : std::as_const(m_shown))
                hideWords(notification);
        });
    }
    whenAnswered(ask(u"GetCapabilities"_s), [this, notification](const QDBusPendingReply<QStringList> &capabilities) {
        if (capabilities.isError())
            Q_EMIT undelivered(notification);
        else
            send(notification, capabilities.value());
    });
}

/// It would be shown above the locker.
void DesktopNotifications::hideWords(const Notification &notification)
{
    if (ScreenLock::shared().isOn() && !m_keepsUnread && !notification.body.isEmpty())
        post(notification);
}

void DesktopNotifications::send(const Notification &notification, const QStringList &capabilities)
{
    m_keepsUnread = capabilities.contains("persistence"_L1);
    const QVariantList arguments =
        notifyArguments(notification, numberOf(notification.identifier), m_icon, capabilities);
    whenAnswered(ask(u"Notify"_s, arguments), [this, notification](const QDBusPendingReply<uint> &number) {
        if (number.isError()) {
            Q_EMIT undelivered(notification);
            return;
        }
        m_shown.insert(number.value(), notification);
        if (m_shown.size() > mostRemembered) // a higher number than the newest is one of an earlier server
            m_shown.remove(m_shown.lastKey() > number.value() ? m_shown.lastKey() : m_shown.firstKey());
        hideWords(notification); // it may have been locked meanwhile
    });
}

void DesktopNotifications::whenAnswered(const QDBusPendingCall &call,
                                        std::function<void(const QDBusPendingCall &)> handle)
{
    auto *watcher = new QDBusPendingCallWatcher(call, this);
    connect(watcher, &QDBusPendingCallWatcher::finished, this, [watcher, handle = std::move(handle)] {
        watcher->deleteLater();
        handle(*watcher);
    });
}

uint DesktopNotifications::numberOf(const QString &identifier) const
{
    const auto shown = std::ranges::find(m_shown, identifier, &Notification::identifier);
    return identifier.isEmpty() || shown == m_shown.end() ? 0 : shown.key();
}

void DesktopNotifications::actionInvoked(uint number, const QString &action)
{
    if (action == defaultAction && m_shown.contains(number)) // those of other programs are announced too
        Q_EMIT clicked(m_shown.take(number));
}

void DesktopNotifications::closed(uint number)
{
    m_shown.remove(number);
}

#include "moc_DesktopNotifications.cpp"
