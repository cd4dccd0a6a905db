#include "Platform/Platform.h"

#include <QThreadPool>

#include <algorithm>

static Platform *currentPlatform = nullptr;

Platform::Platform(std::unique_ptr<Clock> clock)
    : clock(std::move(clock)), preferences(std::make_unique<Preferences>()), secrets(std::make_unique<Secrets>()),
      processes(std::make_unique<Processes>()), screens(std::make_unique<Screens>())
{
    Q_ASSERT(!currentPlatform);
    currentPlatform = this;
}

Platform::~Platform()
{
    QThreadPool::globalInstance()->waitForDone(); // what still runs there may ask for us
    while (!m_shared.empty()) {
        const auto newest = std::move(m_shared.back()); // still `current` while it ends
        m_shared.pop_back();
    }
    currentPlatform = nullptr;
}

Platform &Platform::current()
{
    Q_ASSERT(currentPlatform);
    return *currentPlatform;
}

void *Platform::sharedObject(const void *type, const std::function<std::shared_ptr<void>()> &make)
{
    const auto known = [&]() -> void * {
        const std::scoped_lock lock(m_guard);
        const auto entry = std::ranges::find(m_shared, type, [](const auto &entry) { return entry.first; });
        return entry == m_shared.end() ? nullptr : entry->second.get();
    };
    if (void *object = known()) // there at once, however long another thread takes to make something else
        return object;

    const std::scoped_lock making(m_making);
    if (void *object = known())
        return object;
    const auto made = make();
    const std::scoped_lock lock(m_guard);
    m_shared.emplace_back(type, made);
    return made.get();
}
