#pragma once

#include "Platform/Children/ChildProcess.h"
#include "Platform/Published.h"
#include "Platform/StopScope.h"

#include <QCoroTask>

#include <functional>

/// Installs a speech engine, by a script that comes with the program.
class SpeechInstaller : public QObject
{
    Q_OBJECT

public:
    enum class State { Failed, NotInstalled, Installing, Ready };
    Q_ENUM(State)

    PUBLISHED(State, state, setState, State::NotInstalled)
    Q_PROPERTY(QString statusLine READ statusLine NOTIFY stateChanged)

    virtual QString statusLine() const = 0;
    Q_INVOKABLE void openSetupLog() const;

Q_SIGNALS:
    /// Sent after success and after failure: the engine is then looked at again, and warmed.
    void afterInstall();

protected:
    struct Setup
    {
        QString title;
        QString log;
        QStringList arguments; ///< the script first
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        std::function<bool()> isInstalled;
        QString missingSentence;
    };

    /// Does nothing while an installation runs.
    void start(const Setup &setup);
    void fail(const QString &sentence);
    const QString &failure() const { return m_failure; }
    virtual QString setupLog() const = 0;
    /// Runs after a success, before the state becomes `Ready`.
    virtual QCoro::Task<> noteInstalled() { co_return; }

private:
    QCoro::Task<> run(Setup setup);

    QString m_failure;
    StopScope m_life;
};
