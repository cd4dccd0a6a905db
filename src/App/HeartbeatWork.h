/*
 * Implements the heartbeat's work interface on top of a single AppState, which is held by
 * reference and so must outlive this object; two refreshes are coroutines, the others plain calls.
 */
#pragma once

#include "Perf/PerfHeartbeat.h"

class AppState;

/// What the heartbeat's phases do in the running program.
class HeartbeatWork : public PerfHeartbeat::Work
{
public:
    explicit HeartbeatWork(AppState &app) : m_app(app) {}

    bool isQuiet() const override;
    void refreshLiveAgentStatuses() override;
    void sampleResources() override;
    QCoro::Task<> refreshHealth() override;
    QCoro::Task<> refreshLocalStack() override;
    void refreshSessions() override;
    Scan lastScan() const override;
    void refreshHotBrief() override;
    void refreshQuotas() override;
    void refreshHealthStrip() override;

private:
    AppState &m_app;
};
