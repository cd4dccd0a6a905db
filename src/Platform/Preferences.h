#pragma once

#include <QByteArray>
#include <QMap>
#include <QString>
#include <QStringList>

#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <variant>

/// What a preference can hold. The kinds stay apart: the text "1.5" is not the number 1.5.
using PreferenceValue = std::variant<QString, bool, qint64, double, QStringList, QByteArray>;

/// The preferences of one name. Safe from any thread; a written value is there for the next read.
class PreferenceStore
{
public:
    PreferenceStore() = default;
    virtual ~PreferenceStore() = default;
    PreferenceStore(const PreferenceStore &) = delete;
    PreferenceStore &operator=(const PreferenceStore &) = delete;

    std::optional<PreferenceValue> value(const QString &key) const;
    QMap<QString, PreferenceValue> entries() const;
    /// No value removes the key.
    void set(const QString &key, std::optional<PreferenceValue> value);
    /// Returns when all that was set before is safe.
    virtual void flush() {}

protected:
    /// Called after each change, outside the lock.
    virtual void changed() {}

    mutable std::mutex m_guard;
    QMap<QString, PreferenceValue> m_entries;
};

/// The program's preference stores. This one forgets them at the end of the process.
class Preferences
{
public:
    virtual ~Preferences() = default;

    /// The store of that name, the same at each call; none if it can't be opened.
    virtual PreferenceStore *suite(const QString &name);
    /// The store of whatever belongs to no suite.
    virtual PreferenceStore &standard();

protected:
    std::mutex m_guard;
    std::map<QString, std::unique_ptr<PreferenceStore>> m_stores;
};
