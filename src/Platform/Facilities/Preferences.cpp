/*
 * Keeps preferences in memory as variants, with one locked map for each store. The typed reads
 * take a copy through `value` and look at its kind after the lock is released; some of them also
 * accept related kinds. `set` tells real changes to `changed`, where a derived store can act on
 * them, and `suite` opens a store at its first use.
 */
#include "Platform/Facilities/Preferences.h"

#include <QLocale>

using namespace Qt::StringLiterals;

// Converts nothing: the answer is none if there is no value or it is held as another kind.
template<typename Kind>
static std::optional<Kind> as(const std::optional<PreferenceValue> &value)
{
    const auto *held = value ? std::get_if<Kind>(&*value) : nullptr;
    return held ? std::optional(*held) : std::nullopt;
}

std::optional<PreferenceValue> PreferenceStore::value(QStringView key) const
{
    const std::scoped_lock lock(m_guard);
    const auto entry = m_entries.find(key);
    return entry == m_entries.end() ? std::nullopt : std::optional(entry->second);
}

void PreferenceStore::set(QStringView key, std::optional<PreferenceValue> value)
{
    const std::scoped_lock lock(m_guard);
    const auto entry = m_entries.find(key);
    const bool isKnown = entry != m_entries.end();
    // An equal value, or the removal of an unknown key, is no change. Past this check, a missing
    // value means that `entry` exists and can be erased.
    if (isKnown ? value == entry->second : !value)
        return;

    if (!value)
        m_entries.erase(entry);
    else if (isKnown)
        entry->second = *std::move(value);
    else
        m_entries.emplace(key.toString(), *std::move(value));
    // `m_guard` is still held and isn't recursive, so an override must not call `value` or
    // `entries`.
    changed();
}

PreferenceStore::Entries PreferenceStore::entries() const
{
    const std::scoped_lock lock(m_guard);
    return m_entries;
}

std::optional<QString> PreferenceStore::text(QStringView key) const
{
    const auto stored = value(key);
    if (const auto whole = as<qint64>(stored))
        return QString::number(*whole);
    // Written without an exponent: 1e-7 gives "0.0000001".
    if (const auto number = as<double>(stored))
        return QString::number(*number, 'f', QLocale::FloatingPointShortest);
    return as<QString>(stored);
}

std::optional<bool> PreferenceStore::truth(QStringView key) const
{
    const auto stored = value(key);
    if (const auto whole = as<qint64>(stored))
        return *whole != 0;
    if (const auto number = as<double>(stored))
        return *number != 0;
    if (const auto text = as<QString>(stored)) {
        const QString word = text->toLower();
        if (word == "true"_L1 || word == "yes"_L1 || word == "1"_L1)
            return true;
        if (word == "false"_L1 || word == "no"_L1 || word == "0"_L1)
            return false;
    }
    // A text such as "on" gets this far and gives none.
    return as<bool>(stored);
}

std::optional<qint64> PreferenceStore::wholeNumber(QStringView key) const
{
    return as<qint64>(value(key));
}

std::optional<double> PreferenceStore::number(QStringView key) const
{
    const auto stored = value(key);
    if (const auto whole = as<qint64>(stored))
        return double(*whole);
    return as<double>(stored);
}

std::optional<QStringList> PreferenceStore::texts(QStringView key) const
{
    return as<QStringList>(value(key));
}

std::optional<QByteArray> PreferenceStore::bytes(QStringView key) const
{
    return as<QByteArray>(value(key));
}

PreferenceStore &Preferences::suite(const QString &name)
{
    const std::scoped_lock lock(m_guard);
    // Held during `open` too, so two threads that ask for a new name get the same store.
    auto &store = m_stores[name];
    if (!store)
        store = open(name);
    return *store;
}

std::unique_ptr<PreferenceStore> Preferences::open(const QString &)
{
    return std::make_unique<PreferenceStore>();
}
