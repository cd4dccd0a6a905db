#pragma once

#include "System/LocalModelDiskScanner.h"

#include <QCoroTask>

#include <optional>

/// The model servers and the agent sidecar on this machine. It can't start, stop or watch one yet, and says so.
class LocalStackService
{
public:
    using Model = LocalModelDiskScanner::Model;

    static LocalStackService &shared();

    /// How the last launch or stop ended, for the user.
    const QString &lastAction() const { return m_lastAction; }

    QCoro::Task<> launchRecommended(std::optional<Model> model);
    QCoro::Task<> launchFullStack(std::optional<Model> model);
    void stopLLMServer();
    QCoro::Task<> refreshAll() { co_return; }
    void recomputeRecommendation(const QString & /*serverId*/, const QList<Model> & /*diskModels*/) {}

private:
    QString m_lastAction;
};
