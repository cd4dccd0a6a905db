#pragma once

#include "Platform/Storage/Files.h"

#include <QThreadPool>

#include <condition_variable>
#include <functional>
#include <mutex>

/// Saves one file, again and again, without making anybody wait. Writes never overtake each other, and one that has not
/// begun gives way to a newer one. If a write fails, as on a full disk, the user is told, and it is tried again until
/// it succeeds. The last one is finished, or has failed once more, before the writer ends. Safe from any thread.
class BackgroundWriter
{
public:
    using Write = std::function<Result<std::monostate, FileError>()>;

    /// `content` is what the user would miss: "Timers".
    explicit BackgroundWriter(QString content) : m_content(std::move(content)) { m_thread.setMaxThreadCount(1); }
    ~BackgroundWriter() { finish(); }

    void submit(Write write);
    /// Returns when nothing waits any more, or can't be written now.
    void flush();

private:
    void start();
    void writeAll();
    void finish();

    const QString m_content;
    std::mutex m_guard;
    std::condition_variable m_hasNews;
    Write m_next;
    bool m_isNew = false; ///< `m_next` has not been tried yet
    bool m_isWriting = false;
    bool m_isFailing = false; ///< the user was told
    int m_flushes = 0; ///< how many callers wait until all is written
    QThreadPool m_thread;
};
