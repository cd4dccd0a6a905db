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

    const QString m_icon; ///< the path of our own
    QDBusServiceWatcher m_newServer;
    bool m_isListening = false;
    bool m_keepsUnread = false; ///< the server does, out of sight
    QMap<uint, Notification> m_shown; ///< by the server's numbers
    QHash<QString, std::optional<Notification>>
        m_unnumbered; ///< those that the server is adding, with what replaces them
};
