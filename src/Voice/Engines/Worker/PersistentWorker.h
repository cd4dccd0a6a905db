#pragma once

#include "Platform/DelayedWork.h"
#include "Platform/StopScope.h"
#include "Voice/Engines/SpeechError.h"
#include "Voice/Engines/Worker/WorkerLease.h"

#include <QJsonObject>
#include <QProcessEnvironment>

class PipedProcess;

/// One child process that is started once and then answers each line of JSON with one line of JSON. Its first line is
/// `{"ok": true, "event": "ready"}`. Only the holder of the lease may start it or ask it. Main thread only.
class PersistentWorker
{
public:
    struct Spec
    {
        QString executable;
        QStringList arguments;
        QProcessEnvironment environment; ///< all that it gets
    };
    using Reply = Result<QJsonObject, SpeechError>;
    using Epoch = qint64;

    /// Who cancels a request later has had enough of the engine, not of his words. It may hang, and whoever asks next would
    /// wait too.
    static constexpr std::chrono::seconds mostPatience{10};

    PersistentWorker(std::optional<std::chrono::seconds> idleSeconds, std::chrono::seconds requestTimeout,
                     SpeechError timeoutError);
    ~PersistentWorker();

    /// None if it was stopped; there is nothing to release then.
    [[nodiscard]] QCoro::Task<std::optional<Epoch>> acquire(std::stop_token stop);
    void release(Epoch epoch);

    /// In place of the process that runs. Answers with the failure, if there is one.
    [[nodiscard]] QCoro::Task<std::optional<SpeechError>> start(Spec spec, std::chrono::seconds readyTimeout,
                                                                std::stop_token stop);
    /// If the process ends over it, as one that lacked memory may, a new one is asked once more: what was said need not be
    /// said again. A request that is stopped ends at once, but keeps the lease until its reply has come: nobody else must
    /// read that. One that was slow is ended instead.
    [[nodiscard]] QCoro::Task<Reply> request(QJsonObject object, std::stop_token stop);

    bool isReady() const;
    void shutdown();

private:
    QCoro::Task<Reply> ask(QJsonObject object, std::stop_token stop);
    Pending<Reply> beginRead(std::chrono::seconds timeout);
    void take(const QByteArray &bytes);
    void endRead(Reply reply);
    QCoro::Task<> drain(Pending<Reply> abandoned);
    void releaseLease();

    const std::optional<std::chrono::seconds> m_idleSeconds;
    const std::chrono::seconds m_requestTimeout;
    const SpeechError m_timeoutError;
    Spec m_spec;
    std::chrono::seconds m_readyTimeout{};
    std::unique_ptr<PipedProcess> m_process;
    bool m_ready = false;
    WorkerLease m_lease;
    Epoch m_leaseEpoch = 0;
    std::optional<Pending<Reply>> m_reply;
    QByteArray m_line;
    DelayedWork m_deadline;
    DelayedWork m_idleTask;
    StopScope m_life;
};
