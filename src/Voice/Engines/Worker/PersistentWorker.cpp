/*
 * Drives one child process that answers JSON lines, with one read open at a time. A caller
 * acquires the lease, starts the process if it isn't ready, sends requests, and releases the lease
 * with the epoch it was given. The open read is `m_reply`, and `endRead` settles it for whichever
 * comes first: a line, the deadline, the end of the process or a shutdown. A request that is
 * stopped leaves its read open, and `drain` keeps the lease until that read has ended.
 */
#include "Voice/Engines/Worker/PersistentWorker.h"

#include "Platform/Children/PipedProcess.h"
#include "Platform/Json.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

// 4 << 20 is 4194304 bytes. Without a bound, a worker that never ends its line would fill the
// memory.
static constexpr qsizetype longestReply = 4 << 20;

PersistentWorker::PersistentWorker(std::optional<std::chrono::seconds> idleSeconds, std::chrono::seconds requestTimeout,
                                   SpeechError timeoutError)
    : m_idleSeconds(idleSeconds), m_requestTimeout(requestTimeout), m_timeoutError(std::move(timeoutError))
{
}

PersistentWorker::~PersistentWorker()
{
    shutdown();
}

QCoro::Task<std::optional<PersistentWorker::Epoch>> PersistentWorker::acquire(std::stop_token stop)
{
    if (!co_await m_lease.acquire(stop))
        co_return std::nullopt;
    // Otherwise the idle timer could end the process while the new holder uses it.
    m_idleTask.cancel();
    if (!stop.stop_requested())
        co_return m_leaseEpoch;
    // The lease may arrive together with the stop. The caller gets none and won't release, so it
    // is given back here, which also sets the idle timer again.
    releaseLease();
    co_return std::nullopt;
}

void PersistentWorker::release(Epoch epoch)
{
    // If a request is stopped under epoch 4, the epoch becomes 5 and `release(4)` does nothing.
    // Otherwise the next holder could read the reply that is still due.
    if (epoch == m_leaseEpoch)
        releaseLease();
}

void PersistentWorker::releaseLease()
{
    m_lease.release();
    // If someone was waiting, the lease has passed straight on and is still held, so the idle time
    // starts only when nobody wants the worker.
    if (m_idleSeconds && !m_lease.isHeld())
        m_idleTask.start(*Platform::current().clock, *m_idleSeconds, [this] { shutdown(); });
}

QCoro::Task<std::optional<SpeechError>> PersistentWorker::start(Spec spec, std::chrono::seconds readyTimeout,
                                                                std::stop_token stop)
{
    const std::stop_token life = m_life.token();
    shutdown();
    // Kept so that `request` can start the same process again without its caller.
    m_spec = spec;
    m_readyTimeout = readyTimeout;
    m_process = std::make_unique<PipedProcess>(spec.executable, spec.arguments, spec.environment);
    QObject::connect(m_process.get(), &PipedProcess::received, [this](const QByteArray &bytes) { take(bytes); });
    QObject::connect(m_process.get(), &PipedProcess::ended, [this](const QString &startFailure) {
        endRead(SpeechError::failed(startFailure.isEmpty() ? u"worker exited"_s : startFailure));
    });

    // The ready line is read like a reply. `beginRead` must come before the wait, because `take`
    // drops bytes while no read is open.
    const Reply line = (co_await beginRead(readyTimeout).wait(stop)).value_or(SpeechError::cancelled());
    if (life.stop_requested())
        co_return SpeechError::cancelled();
    m_ready = line && line->value("ok"_L1).toBool() && line->value("event"_L1) == "ready"_L1;
    if (m_ready)
        co_return std::nullopt;
    // After a stop, a timeout or a wrong first line the process is ended, so no late line can be
    // mistaken for a later reply.
    shutdown();
    if (!line)
        co_return line.error();
    co_return SpeechError::failed(line->value("error"_L1).toString(u"worker did not become ready"_s));
}

QCoro::Task<PersistentWorker::Reply> PersistentWorker::request(QJsonObject object, std::stop_token stop)
{
    if (!m_ready)
        co_return SpeechError::failed(u"worker not ready"_s);
    const std::stop_token life = m_life.token();
    const Reply reply = co_await ask(object, stop);
    // Only the loss of the process leads to a second try; after a timeout or bad JSON from a live
    // worker the error goes back as it is. `life` must be tested before `isReady`, which reads
    // members.
    if (reply || life.stop_requested() || stop.stop_requested() || isReady())
        co_return reply;
    const auto failure = co_await start(m_spec, m_readyTimeout, stop);
    if (failure)
        co_return *failure;
    co_return co_await ask(object, stop);
}

QCoro::Task<PersistentWorker::Reply> PersistentWorker::ask(QJsonObject object, std::stop_token stop)
{
    if (stop.stop_requested())
        co_return SpeechError::cancelled();
    if (!m_process->isRunning() || !m_process->write(Json::text(object) + '\n'))
        co_return SpeechError::failed(u"worker exited"_s);

    const std::stop_token life = m_life.token();
    const Clock::Duration askedAt = Platform::current().clock->elapsed();
    const Pending<Reply> pending = beginRead(m_requestTimeout);
    const auto reply = co_await pending.wait(stop);
    if (life.stop_requested())
        co_return SpeechError::cancelled();
    if (reply)
        co_return *reply;
    ++m_leaseEpoch; // `release` of the caller has no effect from now on: `drain` gives the lease back
    Clock &clock = *Platform::current().clock;
    // The patience counts from the asking, not from the stop: stopped after 3 s, the worker has 7
    // s left; after 12 s, the negative rest becomes 0. This deadline takes the place of the
    // request's own.
    m_deadline.start(clock, std::max<Clock::Duration>(askedAt + mostPatience - clock.elapsed(), {}),
                     [this] { endRead(m_timeoutError); });
    // Not awaited, so the caller gets its answer at once while the draining goes on by itself.
    drain(pending);
    co_return SpeechError::cancelled();
}

QCoro::Task<> PersistentWorker::drain(Pending<Reply> abandoned)
{
    const std::stop_token life = m_life.token();
    const auto reply = co_await abandoned.wait();
    if (life.stop_requested())
        co_return;
    // After a failed read the worker's state is unknown. It is ended before the lease is passed
    // on, so that the next holder finds it not ready and starts a new one.
    if (!*reply)
        shutdown();
    releaseLease();
}

bool PersistentWorker::isReady() const
{
    return m_ready && m_process->isRunning();
}

// May be called at any time, even without a process. The state is cleared before the read is
// ended, so that whoever waits for it finds the worker not ready.
void PersistentWorker::shutdown()
{
    m_idleTask.cancel();
    m_ready = false;
    m_process.reset();
    endRead(SpeechError::failed(u"worker exited"_s));
}

Pending<PersistentWorker::Reply> PersistentWorker::beginRead(std::chrono::seconds timeout)
{
    m_deadline.start(*Platform::current().clock, timeout, [this] { endRead(m_timeoutError); });
    // The returned copy and `m_reply` share one result. A read still open would be replaced here
    // and never answered, which is why only the lease's holder may ask.
    return m_reply.emplace();
}

void PersistentWorker::take(const QByteArray &bytes)
{
    if (!m_reply)
        return; // nobody has asked
    m_line += bytes;
    // A reply may come in pieces, which are gathered until a newline arrives. The size is tested
    // first, so a finished line that is too long is refused as well.
    if (m_line.size() > longestReply) {
        endRead(SpeechError::failed(u"STT response exceeds limit"_s));
    } else if (bytes.contains('\n')) {
        // Bytes after the first newline are lost when `endRead` clears the buffer, so the worker
        // must send just one line for each request.
        const QJsonValue value = Json::parse(m_line.first(m_line.indexOf('\n')));
        endRead(value.isObject() ? Reply(value.toObject()) : SpeechError::failed(u"invalid JSON from worker"_s));
    }
}

void PersistentWorker::endRead(Reply reply)
{
    m_deadline.cancel();
    m_line.clear();
    // `m_reply` is emptied before it is fulfilled, so a caller that resumes can open a new read,
    // and ending twice does no harm.
    if (const auto pending = std::exchange(m_reply, std::nullopt))
        pending->fulfil(std::move(reply));
}
