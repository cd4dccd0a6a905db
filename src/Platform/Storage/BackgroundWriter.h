#pragma once

#include <QThreadPool>

#include <functional>
#include <mutex>

/// Saves one file, again and again, without making anybody wait. Writes never overtake each other, and one that has
/// not begun gives way to a newer one. The last is finished before the writer ends. Safe from any thread.
class BackgroundWriter
{
public:
    BackgroundWriter() { m_thread.setMaxThreadCount(1); }
    ~BackgroundWriter() { flush(); }

    void submit(std::function<void()> write);
    void flush() { m_thread.waitForDone(); }

private:
    void writeNext();

    std::mutex m_guard;
    std::function<void()> m_next;
    QThreadPool m_thread;
};
