#pragma once

#include "Platform/Published.h"
#include "Platform/StopScope.h"

#include <QCoroTask>

/// Installs the default speech engine, by a script that comes with the program.
class ViriduInstaller : public QObject
{
    Q_OBJECT

public:
    enum class State { Failed, NotInstalled, Installing, Ready };
    Q_ENUM(State)

    PUBLISHED(State, state, setState, State::NotInstalled)
    Q_PROPERTY(QString statusLine READ statusLine NOTIFY stateChanged)

    /// Looks at the disk in the background; until then the engine counts as not installed.
    ViriduInstaller();
    static ViriduInstaller &shared();

    QString statusLine() const;

    /// Does nothing while it installs, or once it is ready.
    Q_INVOKABLE void install();
    /// The engine is there, but doesn't work: offers the installation again.
    void noteDamage();
    Q_INVOKABLE void openSetupLog() const;
    Q_INVOKABLE void openModelPage() const;

Q_SIGNALS:
    /// After success and after failure: time to look at the engine again, and to warm it.
    void afterInstall();

private:
    QCoro::Task<> runInstallation();

    QString m_failure;
    StopScope m_life;
};
