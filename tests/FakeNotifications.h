#pragma once

#include "Platform/Facilities/Notifications.h"

#include <QList>

/// A click is `Q_EMIT notifications.clicked(notifications.shown.last())`.
class FakeNotifications : public Notifications
{
public:
    QList<Notification> shown;
    QStringList withdrawn;

    /// The user has seen them all.
    void clear()
    {
        noteRead(QDateTime::currentDateTimeUtc().addYears(100));
        shown.clear();
    }

private:
    void show(const Notification &notification) override { shown << notification; }
    void withdraw(const QString &identifier) override { withdrawn << identifier; }
};
