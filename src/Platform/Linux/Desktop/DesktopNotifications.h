#pragma once

#include "Platform/Facilities/Notifications.h"

#include <QtDBus/QDBusServiceWatcher>
#include <QtDBus/QDBusVariant>

class QDBusPendingCall;

/// Speaks to the notification server on the session bus, and never waits for it.
class DesktopNotifications : public Notifications
{
    Q_OBJECT

public:
    explicit DesktopNotifications(QString icon = {}) : m_icon(std::move(icon)) {}

private:
    void show(const Notification &notification) override;
    void withdraw(const QString &identifier) override;
    void hideWords(const Notification &notification);
    void send(const Notification &notification, const QStringList &capabilities);
    void whenAnswered(const QDBusPendingCall &call, std::function<void(const QDBusPendingCall &)> handle);
    uint numberOf(const QString &identifier) const;

    Q_SLOT void actionInvoked(uint number, const QString &action);
    Q_SLOT void closed(uint number, uint reason);
    Q_SLOT void xfceChanged(const QString &channel, const QString &property, const QDBusVariant &value);

    const QString m_icon; ///< the path of Brillhaven's icon
    QDBusServiceWatcher m_newServer;
    bool m_isListening = false;
    bool m_keepsUnread = false; ///< the server keeps unread notifications in a list
    QMap<uint, Notification> m_shown; ///< by the server's numbers
    /// The identifiers of notifications that the server hasn't numbered yet, each with the notification that replaces
    /// it.
    QHash<QString, std::optional<Notification>> m_unnumbered;
};
