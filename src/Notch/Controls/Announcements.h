#pragma once

#include "Platform/DelayedWork.h"

#include <QObject>
#include <QUuid>
#include <QtQml/qqmlregistration.h>

class AppState;

/// Tells those who can't see the screen what has just happened: replies, what waits for their answer, a dictation that
/// failed, and the status line while they are here. An `Announcer` has a screen reader say it.
class Announcements : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString latest READ latest NOTIFY announced)

public:
    Announcements();

    QString latest() const { return m_latest; }
    /// What comes at the same time is told as one, since each announcement cuts off the one before it.
    Q_INVOKABLE void say(const QString &text);

Q_SIGNALS:
    void announced();

private:
    void tellCall();
    void tellReplies();
    void tellStatus();
    void tellRestingStatus();

    const AppState &m_app;
    QUuid m_lastTold; ///< the chat's last line by then
    std::optional<Clock::Duration> m_repliedAt;
    QString m_toldCall; ///< its id
    QString m_status;
    DelayedWork m_resting;
    QStringList m_gathered;
    DelayedWork m_telling;
    QString m_latest;
};
