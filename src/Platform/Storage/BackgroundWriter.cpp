/*
 * Runs writes one at a time on a pool thread. `submit` puts the newest into `m_next`, and
 * `writeAll` takes it from there until none is left, with `m_guard` open while a write runs. A
 * failed write goes back unless a newer one came, and is tried again after 5 s, or sooner if
 * `submit` or a flush wakes the loop.
 */
#include "Platform/Storage/BackgroundWriter.h"

#include "Platform/Log.h"
#include "Platform/Storage/StorageNews.h"

#include <utility>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

void BackgroundWriter::submit(Write write)
{
    const std::scoped_lock lock(m_guard);
    m_next = std::move(write);
    m_isNew = true;
    start();
}

void BackgroundWriter::flush()
{
    finish();
    const std::scoped_lock lock(m_guard);
    // A write that failed during the flush is still kept, and its retries go on from here.
    if (m_next)
        start();
}

/// Wants the guard to be locked.
void BackgroundWriter::start()
{
    if (!std::exchange(m_isWriting, true))
        m_thread.start([this] { writeAll(); });
    m_hasNews.notify_one();
}

void BackgroundWriter::writeAll()
{
    std::unique_lock lock(m_guard);
    while (const Write write = std::exchange(m_next, nullptr)) {
        m_isNew = false;
        lock.unlock();
        const auto saved = write();
        lock.lock();
        const bool wasFailing = std::exchange(m_isFailing, !saved);
        if (saved && wasFailing)
            StorageNews::tell(m_content + " are saved now."_L1, StorageNews::News::Mended);
        if (saved)
            continue;
        if (!wasFailing) {
            log(u"[Files] "_s + saved.error().sentence);
            StorageNews::tell(u"%1 are not saved yet: %2"_s.arg(m_content, saved.error().sentence));
        }
        if (!m_isNew)
            m_next = write;
        // Ends the thread's work with the failed write still in `m_next`; otherwise `waitForDone`
        // in `finish` would wait as long as the failure lasts.
        if (m_flushes > 0 && !m_isNew)
            break;
        m_hasNews.wait_for(lock, 5s, [this] { return m_isNew || m_flushes > 0; });
    }
    // Set under the same lock that found `m_next` empty, so a `submit` after this starts a new run
    // and no write is left lying.
    m_isWriting = false;
}

void BackgroundWriter::finish()
{
    std::unique_lock lock(m_guard);
    ++m_flushes;
    m_hasNews.notify_one();
    lock.unlock();
    m_thread.waitForDone();
    lock.lock();
    --m_flushes;
}
