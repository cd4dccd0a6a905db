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
        QProcessEnvironment environment; ///< the process inherits no other variable
    };
    using Reply = Result<QJsonObject, SpeechError>;
    using Epoch = qint64;

    /// A request that is cancelled later than this ends the process: it may hang, and the next request would wait too.
    static constexpr std::chrono::seconds mostPatience{10};

    PersistentWorker(std::optional<std::chrono::seconds> idleSeconds, std::chrono::seconds requestTimeout,
                     SpeechError timeoutError);
    ~PersistentWorker();

    /// Waits for the lease. None if `stop` came first; there is then nothing to release.
    [[nodiscard]] QCoro::Task<std::optional<Epoch>> acquire(std::stop_token stop);
    void release(Epoch epoch);

    /// Replaces a process that still runs. Answers with the failure, if there is one.
    [[nodiscard]] QCoro::Task<std::optional<SpeechError>> start(Spec spec, std::chrono::seconds readyTimeout,
                                                                std::stop_token stop);
    /// If the process ends during the request, perhaps for lack of memory, a new one is asked once more, so that the
    /// user needn't speak again. A request that is stopped answers at once, but the lease stays held until its reply
    /// has come, which no other request may read. After `mostPatience` the process is ended instead.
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
