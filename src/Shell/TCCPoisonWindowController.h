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
    /// Each has a `path` and `isRunning`.
    Q_PROPERTY(QVariantList otherCopies READ otherCopies NOTIFY reportChanged)

public:
    TCCPoisonWindowController(HealthState &health, QQmlEngine &engine);
    ~TCCPoisonWindowController() override;

    QVariantList otherCopies() const;
    Q_SIGNAL void reportChanged();

    void presentIfNeeded();
    Q_INVOKABLE void recheck();

private:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void makeWindow();

    HealthState &m_health;
    QQmlEngine &m_engine;
    std::unique_ptr<QQuickView> m_window; ///< made when it is first needed, which is rare
};
