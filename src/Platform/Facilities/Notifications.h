#pragma once

#include <QDateTime>
#include <QList>
#include <QMap>
#include <QObject>
#include <QString>

#include <functional>

struct Notification
{
    QString identifier; ///< a notification takes the place of a shown one with the same identifier
    QString title; ///< a locked screen shows it up to a " · ", and nothing else
    QString body; ///< plain text
    QString category;
    QMap<QString, QString> userInfo;
    bool isLasting = false; ///< it stays until the user has seen it
    QDateTime moment = {}; ///< of its first post
};

/// The desktop's banners, each with the usual sound. Nobody has to be asked for permission.
///
/// Lasting notifications, and those that come while the screen is locked, share one banner with a list until the user
/// has seen it. Otherwise thirty notifications of a night would want thirty clicks.
class Notifications : public QObject
{
    Q_OBJECT

public:
    /// Returns at once.
    void post(Notification notification);
    /// For a notification that is no longer true: a desktop may keep old ones in a list.
    void takeBack(const QString &identifier);
    /// Shows several notifications as one banner with a list.
    void postAsOne(const QList<Notification> &notifications);
    /// Decides on each before it is shown; without one, all are.
    void setFilter(std::function<bool(const Notification &)> isPresented) { m_isPresented = std::move(isPresented); }

    /// The user has read in the chat what was posted up to `moment`. Only what lasts is sure to stand there.
    void noteRead(const QDateTime &moment);

    /// Not sent when it is merely dismissed.
    Q_SIGNAL void clicked(const Notification &notification);
    /// The desktop could not show it.
    Q_SIGNAL void undelivered(const Notification &notification);
    /// The user is at the desk, and sees every lasting banner. Sent at each key, click and unlocking.
    Q_SIGNAL void seen();

protected:
    Q_SLOT void noteUser();
    void showUnseen();
    /// As a new banner, which the desktop shows with its sound; a changed one may go unnoticed.
    void showUnseenAnew();
    void noteGone(const Notification &notification);
    void noteUndelivered(const Notification &notification);
    /// For a banner that was shown before the screen was locked, and would be readable above the locker.
    void takeWordsFrom(const Notification &notification);

private:
    virtual void show(const Notification &notification) { noteUndelivered(notification); }
    virtual void withdraw(const QString & /*identifier*/) {}

    void dropUnseen(const std::function<bool(const Notification &)> &isDropped);
    void showWords();

    std::function<bool(const Notification &)> m_isPresented;
    QList<Notification> m_unseen; ///< the newest first
    bool m_isWithoutWords = false; ///< the banner of `m_unseen` hides its texts, as the screen is locked
};
