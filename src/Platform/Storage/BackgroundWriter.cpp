#include "Platform/Storage/BackgroundWriter.h"

#include <utility>

void BackgroundWriter::submit(std::function<void()> write)
{
    const std::lock_guard lock(m_guard);
    if (!std::exchange(m_next, std::move(write)))
        m_thread.start([this] { writeNext(); });
}

void BackgroundWriter::writeNext()
{
    std::unique_lock lock(m_guard);
    const std::function<void()> write = std::exchange(m_next, nullptr);
    lock.unlock();
    write();
}
