/*
 * Keeps preferences in memory behind two kinds of lock: each store guards its own entries, and
 * `Preferences` guards the map of stores. Readers get copies, which later changes don't touch.
 */
#include "Platform/Preferences.h"

std::optional<PreferenceValue> PreferenceStore::value(const QString &key) const
{
    const std::scoped_lock lock(m_guard);
    const auto entry = m_entries.find(key);
    return entry == m_entries.end() ? std::nullopt : std::optional(*entry);
}

QMap<QString, PreferenceValue> PreferenceStore::entries() const
{
    const std::scoped_lock lock(m_guard);
    return m_entries;
}

void PreferenceStore::set(const QString &key, std::optional<PreferenceValue> value)
{
    {
        const std::scoped_lock lock(m_guard);
        if (value)
            m_entries.insert(key, *std::move(value));
        else
            m_entries.remove(key);
    }
    // The block above has released the lock, so an override can read the store here; `m_guard`
    // can't be locked twice by one thread.
    changed();
}

PreferenceStore *Preferences::suite(const QString &name)
{
    const std::scoped_lock lock(m_guard);
    auto &store = m_stores[name];
    if (!store)
        store = std::make_unique<PreferenceStore>();
    return store.get();
}

PreferenceStore &Preferences::standard()
{
    return *suite(QStringLiteral("standard"));
}
