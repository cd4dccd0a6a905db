#pragma once

#include <QDateTime>
#include <QList>
#include <QMap>
#include <QObject>
#include <QString>

#include <functional>

struct Notification
{
    QString identifier; ///< it takes the place of a shown one with the same
    QString title; ///< a locked screen shows it up to a " · ", and nothing else
    QString body; ///< plain text
    QString category;
    QMap<QString, QString> userInfo;
    bool isLasting = false; ///< it stays until somebody has seen it
    QDateTime moment = {}; ///< of its first post
};

/// The desktop's banners, each with the usual sound. Nobody has to be asked for permission.
class Notifications : public QObject
{
    Q_OBJECT

public:
    /// Returns at once.
    void post(Notification notification);
    /// Decides on each before it is shown; without one, all are.
    void setFilter(std::function<bool(const Notification &)> isPresented) { m_isPresented = std::move(isPresented); }

    /// Not sent when it is merely dismissed.
    Q_SIGNAL void clicked(const Notification &notification);
    /// The desktop could not show it.
    Q_SIGNAL void undelivered(const Notification &notification);

private:
    virtual void show(const Notification &notification) { Q_EMIT undelivered(notification); }

    void showHeld();

    std::function<bool(const Notification &)> m_isPresented;
    QList<Notification> m_held; ///< until the screen is unlocked
};
