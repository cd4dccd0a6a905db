#pragma once

#include "Platform/DelayedWork.h"

#include <QObject>
#include <QUuid>
#include <QtQml/qqmlregistration.h>

class AppState;

/// Tells users who can't see the screen what has just happened: replies, questions that wait for an answer, a dictation
/// that failed, and the status line while they use the program. An `Announcer` has a screen reader say it.
class Announcements : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString latest READ latest NOTIFY announced)

public:
    Announcements();

    QString latest() const { return m_latest; }
    /// Texts that come at the same time are told together, since each announcement cuts off the one before it.
    Q_INVOKABLE void say(const QString &text);

Q_SIGNALS:
    void announced();

private:
    void tellCall();
    void tellReplies();
    void tellStatus();
    void tellRestingStatus();

    const AppState &m_app;
    QUuid m_lastTold; ///< the chat's last line that was told or passed over
    std::optional<Clock::Duration> m_repliedAt;
    QString m_toldCall; ///< the id of the last question that was told
    QString m_status;
    DelayedWork m_resting;
    QStringList m_gathered;
    DelayedWork m_telling;
    QString m_latest;
};
