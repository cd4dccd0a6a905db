#pragma once

#include <QByteArray>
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
    using Entries = std::map<QString, PreferenceValue, std::less<>>;

    PreferenceStore() = default;
    virtual ~PreferenceStore() = default;
    PreferenceStore(const PreferenceStore &) = delete;
    PreferenceStore &operator=(const PreferenceStore &) = delete;

    std::optional<PreferenceValue> value(QStringView key) const;
    /// No value removes the key.
    void set(QStringView key, std::optional<PreferenceValue> value);
    Entries entries() const;

    // Typed reads answer none for a value that doesn't count as their kind.
    std::optional<QString> text(QStringView key) const; ///< a number too, in decimal
    std::optional<bool> truth(QStringView key) const; ///< a number or a text like "yes" too
    std::optional<qint64> wholeNumber(QStringView key) const;
    std::optional<double> number(QStringView key) const; ///< a whole one too
    std::optional<QStringList> texts(QStringView key) const;
    std::optional<QByteArray> bytes(QStringView key) const;

    /// Returns when all that was set before is safe, or the log says why it can't be.
    virtual void flush() {}
    /// False while the stored values can't be read yet. Once they can, what was set meanwhile wins over them.
    virtual bool isRead() const { return true; }

protected:
    /// Called under the lock, for each change.
    virtual void changed() {}

    mutable std::mutex m_guard;
    Entries m_entries;
};

/// The program's preference stores.
class Preferences
{
public:
    virtual ~Preferences() = default;

    /// The store of that name, the same at each call.
    PreferenceStore &suite(const QString &name);
    /// The store of whatever belongs to no suite.
    PreferenceStore &standard() { return suite(QStringLiteral("standard")); }

protected:
    /// The stores of this base class forget all at the end of the process.
    virtual std::unique_ptr<PreferenceStore> open(const QString &name);

private:
    std::mutex m_guard;
    std::map<QString, std::unique_ptr<PreferenceStore>> m_stores;
};
