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
///
/// What lasts, and what comes while the screen is locked, is one banner with a list until somebody has seen it: after a
/// night, thirty would want thirty clicks.
class Notifications : public QObject
{
    Q_OBJECT

public:
    /// Returns at once.
    void post(Notification notification);
    /// It no longer holds: a desktop may keep it in a list.
    void takeBack(const QString &identifier);
    /// Several are one banner with a list.
    void postAsOne(const QList<Notification> &notifications);
    /// Decides on each before it is shown; without one, all are.
    void setFilter(std::function<bool(const Notification &)> isPresented) { m_isPresented = std::move(isPresented); }

    /// The user has read in the chat what was posted up to `moment`. Only what lasts is sure to stand there.
    void noteRead(const QDateTime &moment);

    /// Not sent when it is merely dismissed.
    Q_SIGNAL void clicked(const Notification &notification);
    /// The desktop could not show it.
    Q_SIGNAL void undelivered(const Notification &notification);
    /// The user is at his desk, where all that lasts is shown. Sent at each sign of him.
    Q_SIGNAL void seen();

protected:
    Q_SLOT void noteUser();
    void showUnseen();
    /// As a new banner, which is noticed.
    void showUnseenAnew();
    void noteGone(const Notification &notification);
    void noteUndelivered(const Notification &notification);
    /// It was shown before the screen was locked.
    void takeWordsFrom(const Notification &notification);

private:
    virtual void show(const Notification &notification) { noteUndelivered(notification); }
    virtual void withdraw(const QString & /*identifier*/) {}

    void dropUnseen(const std::function<bool(const Notification &)> &isDropped);
    void showWords();

    std::function<bool(const Notification &)> m_isPresented;
    QList<Notification> m_unseen; ///< the newest first
    bool m_isWithoutWords = false; ///< their banner is
};
