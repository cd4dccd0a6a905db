/*
 * Declares a read-only QML singleton whose properties share one notifier, so a change in one
 * source has the bindings on the others read again too.
 */
#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

class AppState;

/// The texts and counts in the row of the panes' tabs.
class ActivityHeaderModel : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool hasLiveSession READ hasLiveSession NOTIFY changed)
    Q_PROPERTY(QString groupingLabel READ groupingLabel NOTIFY changed)
    Q_PROPERTY(QString modelSlug READ modelSlug NOTIFY changed)
    Q_PROPERTY(QStringList toolsUsed READ toolsUsed NOTIFY changed)
    Q_PROPERTY(int brainCount READ brainCount NOTIFY changed)
    Q_PROPERTY(bool isSessionsDrillActive READ isSessionsDrillActive NOTIFY changed)

public:
    ActivityHeaderModel();

    bool hasLiveSession() const;
    QString groupingLabel() const;
    QString modelSlug() const;
    QStringList toolsUsed() const;
    // Static, as it reads only shared stores and not `m_app`.
    static int brainCount();
    static bool isSessionsDrillActive();

Q_SIGNALS:
    void changed();

private:
    // Bound once at construction, so the app's state must outlive this object.
    const AppState &m_app;
};
