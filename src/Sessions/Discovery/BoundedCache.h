#pragma once

#include <QHash>
#include <QString>

#include <mutex>
#include <optional>

/// Values by name, safe from any thread. When the cache is full, half of them go, whichever.
template<typename Value>
class BoundedCache
{
public:
    /// By default room for all files of a scan: with less, each scan would push out what the next one needs.
    explicit BoundedCache(qsizetype capacity = 2048) : m_capacity(capacity) {}

    std::optional<Value> find(const QString &key) const
    {
        const std::lock_guard lock(m_guard);
        const auto entry = m_entries.constFind(key);
        return entry == m_entries.cend() ? std::nullopt : std::optional<Value>(*entry);
    }

    void store(const QString &key, Value value)
    {
        const std::lock_guard lock(m_guard);
        if (m_entries.size() >= m_capacity && !m_entries.contains(key)) {
            for (auto entry = m_entries.begin(); m_entries.size() > m_capacity / 2;)
                entry = m_entries.erase(entry);
        }
        m_entries.emplace(key, std::move(value));
    }

    /// What is stored, else what `make` gives. That runs without the lock, so two threads may both run it.
    template<typename Make>
    Value get(const QString &key, Make make)
    {
        if (auto known = find(key))
            return *std::move(known);
        Value made = make();
        store(key, made);
        return made;
    }

private:
    qsizetype m_capacity;
    mutable std::mutex m_guard;
    QHash<QString, Value> m_entries;
};
