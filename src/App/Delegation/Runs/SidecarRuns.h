#pragma once

#include "App/Delegation/Runs/SidecarResult.h"
#include "Platform/StopScope.h"

#include <QCoroTask>

#include <memory>
#include <optional>

class AppState;
class SidecarRun;

/// Hands work to the agent sidecar, one run at a time.
class SidecarRuns
{
public:
    explicit SidecarRuns(AppState &app);
    ~SidecarRuns();

    QString polishSidecarTask(const QString &words) const;
    [[nodiscard]] QCoro::Task<SidecarResult> dispatchAndWait(QString task, std::optional<QString> cwd);
    std::optional<QString> activeOrchestratorRunId() const;
    void stopFollowingRun();
    void presentOrchestratorRun(const QString &runId) const;

private:
    /// What a brain is told, if no run can be started now.
    std::optional<QString> refuse() const;

    AppState &m_app;
    bool m_isStarting = false;
    std::unique_ptr<SidecarRun> m_run; ///< the latest; its stream is read until the next begins
    StopScope m_life;
};
