#pragma once

#include "Platform/Children/LastingProcess.h"
#include "Platform/StopScope.h"
#include "Voice/Engines/Worker/WorkerLease.h"

/// A Whisper server on this machine: one that we start and leave running, or another that already answers at the port.
class WhisperServer
{
public:
    WhisperServer(QString label, quint16 port) : m_label(std::move(label)), m_port(port) {}

    /// Whether anything answers at the port, even with an error.
    [[nodiscard]] QCoro::Task<bool> isHealthy() const;
    /// Starts the server, unless one answers, is still loading, or the port is taken.
    [[nodiscard]] QCoro::Task<> ensureRunning(LastingProcess::Command launch);
    /// The text; empty if nothing was heard, or the request failed.
    [[nodiscard]] QCoro::Task<QString> infer(QString path) const;

private:
    QUrl url(const QString &path) const;

    const QString m_label;
    const quint16 m_port;
    std::unique_ptr<LastingProcess> m_process;
    WorkerLease m_starting;
    StopScope m_life;
};
