#pragma once

#include "Agent/Sidecar/AgentBridge.h"
#include "App/Delegation/Runs/OrchestratorRunCards.h"
#include "App/Delegation/Runs/SidecarResult.h"
#include "Sessions/Tracks/SessionTrackRegistry.h"

#include <QFuture>
#include <QPromise>

/// One run that the sidecar has accepted: shows its events in the island, and has its result.
class SidecarRun
{
public:
    SidecarRun(AppState &app, const QString &runId);
    /// Whoever still waits is told that the run was cut off.
    ~SidecarRun();
    SidecarRun(const SidecarRun &) = delete;
    SidecarRun &operator=(const SidecarRun &) = delete;

    const QString &id() const { return m_id; }
    bool isActive() const { return !m_reply.finished; }
    /// Ready with the run's end, though its stream may go on.
    QFuture<SidecarResult> result() const { return m_result.future(); }

    /// `cwd` may be empty.
    void begin(const QString &task, const QString &cwd, const std::optional<GitBranchReader::Head> &head);
    /// Ends when the stream does, at the latest with this object.
    QCoro::Task<> follow();
    /// The run counts as cut off; the sidecar may work on.
    void stopFollowing() { m_stream.stop(); }

private:
    struct ReplyBox
    {
        QString text;
        bool finished = false;
    };

    void handle(const AgentEventDTO &event);
    void showLifecycle(const QJsonObject &data);
    void showTool(const QJsonObject &data);
    void showReply(const QJsonObject &data);
    void showError(const QJsonObject &data);

    void collect(const AgentEventDTO &event);
    void finish(const std::optional<QString> &error, const QString &text);
    void interrupt();
    void answer(SessionTrackRegistry::TrackStatus outcome, const QString &text);

    AppState &m_app;
    const QString m_id;
    OrchestratorRunCards m_cards;
    SessionTrackRegistry::Track m_track;
    ReplyBox m_reply;
    QPromise<SidecarResult> m_result;
    StopScope m_stream;
    StopScope m_life; // ends first, so that the end of the stream finds it stopped
};
