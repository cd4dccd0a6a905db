#pragma once

#include <QObject>
#include <QVariant>
#include <QtQml/qqmlregistration.h>

#include <memory>

class HealthState;
class QQmlEngine;
class QQuickView;

/// The window that helps to get rid of extra copies. It stays for as long as they block talk.
class TCCPoisonWindowController : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString requestingPath READ requestingPath NOTIFY reportChanged)
    /// Each has a `path` and `isRunning`.
    Q_PROPERTY(QVariantList otherCopies READ otherCopies NOTIFY reportChanged)
    Q_PROPERTY(bool runsElsewhere READ runsElsewhere NOTIFY reportChanged)
    Q_PROPERTY(QString resetCommands READ resetCommands CONSTANT)

public:
    TCCPoisonWindowController(HealthState &health, QQmlEngine &engine);
    ~TCCPoisonWindowController() override;

    QString requestingPath() const;
    QVariantList otherCopies() const;
    bool runsElsewhere() const;
    static QString resetCommands();
    Q_SIGNAL void reportChanged();

    void presentIfNeeded();
    Q_INVOKABLE void openSettings();
    Q_INVOKABLE void recheck();

private:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void makeWindow();

    HealthState &m_health;
    QQmlEngine &m_engine;
    std::unique_ptr<QQuickView> m_window; ///< made when it is first needed, which is rare
};
