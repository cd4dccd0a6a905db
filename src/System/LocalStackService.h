#pragma once

#include "Platform/DelayedWork.h"
#include "Platform/Published.h"
#include "Platform/StopScope.h"
#include "System/LocalModelPolicy.h"

#include <QCoroTask>

class LastingProcess;

/// The model servers and the agent sidecar on this machine: finds, starts, watches and stops them.
/// What it starts goes on when Brillhaven ends. Its tasks report through `lastAction`.
class LocalStackService : public QObject
{
    Q_OBJECT
    PUBLISHED(QList<RuntimeStatus>, runtimes, setRuntimes)
    PUBLISHED_OPTIONAL(Recommendation, recommendation, setRecommendation)
    PUBLISHED(bool, llmServerOnline, setLlmServerOnline)
    PUBLISHED_OPTIONAL(int, llmServerPID, setLlmServerPID) ///< of the server that was started here
    PUBLISHED(bool, agentSidecarOnline, setAgentSidecarOnline)
    PUBLISHED(QString, lastAction, setLastAction)
    PUBLISHED(bool, isBusy, setIsBusy) ///< a launch is under way
    PUBLISHED(double, freeRAMGB, setFreeRAMGB)
    PUBLISHED(double, totalRAMGB, setTotalRAMGB)

public:
    using Model = LocalModelDiskScanner::Model;

    static LocalStackService &shared();

    /// Does nothing while another refresh runs.
    QCoro::Task<> refreshAll();
    /// A second call changes nothing.
    void startMonitoring(Clock::Duration interval);
    void stopMonitoring() { m_monitorTimer.cancel(); }
    /// Without `diskModels` it scans the disk.
    QCoro::Task<> recomputeRecommendation(QString serverId, QList<Model> diskModels);

    /// Starts a server for the chosen model, else for another one on the disk. Once the server runs, it becomes the
    /// brain.
    QCoro::Task<> launchRecommended();
    void stopLLMServer();
    QCoro::Task<> launchAgentSidecar();
    QCoro::Task<> launchFullStack();

    RuntimePorts ports;

Q_SIGNALS:
    /// A model server has ended, whether it was asked to or not.
    void serverEnded();

private:
    static QString logFile(const QString &name);
    /// Whether that runtime answers, and not some other web server on its port.
    static QCoro::Task<bool> probe(RuntimeKind kind, QString url, std::stop_token stop);
    static QCoro::Task<QList<RuntimeKind>> probeAllRuntimes(RuntimePorts ports, std::stop_token stop);
    void sampleRAM();
    void countLaunches(int change);
    void noteServerEnded();

    QCoro::Task<> launchAndWait(std::stop_token stop);
    QCoro::Task<bool> launchTracked(RuntimeKind kind, Model model, std::stop_token stop);
    QCoro::Task<> launchOllama(std::stop_token stop);
    QCoro::Task<> reportExit(QString name, QString log);
    void dismissServer();
    QCoro::Task<QString> startSidecar(std::stop_token stop);

    LastingProcess *m_server = nullptr; ///< the server that was started last
    QString m_servedModel; ///< the path of its model
    int m_leavingServers = 0; ///< servers that were asked to end, and still run
    int m_launches = 0;
    bool m_refreshInFlight = false;
    bool m_isRefreshOutdated = false;
    DelayedWork m_monitorTimer;
    StopScope m_recommending;
    StopScope m_serverLaunch;
    StopScope m_life; ///< the last member, so that it is stopped first
};
