/*
 * Keeps each store of preferences in memory and saves it as a CBOR map in its own file. A change
 * raises a counter and wakes the saver's thread, which lets a burst of changes pass and calls
 * flush. That copies the entries under `m_guard` and writes the copy without it, so that setting a
 * value doesn't wait for the disk. Until the file has been read nothing is written, or settings
 * that are only out of reach would be lost.
 */
#include "Platform/Linux/FilePreferences.h"

#include "Platform/Log.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/PrivateFile.h"
#include "Platform/Storage/StorageNews.h"

#include <QCborArray>
#include <QCborMap>
#include <QDir>
#include <QFileInfo>

#include <condition_variable>
#include <filesystem>
#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static QCborValue toCbor(const PreferenceValue &value)
{
    const auto convert = [](const auto &held) -> QCborValue {
        // `held` is a const reference, so the comparison has to name one too: with the plain type
        // a list would take the other branch.
        if constexpr (std::is_same_v<decltype(held), const QStringList &>)
            return QCborArray::fromStringList(held);
        else
            return held;
    };
    return std::visit(convert, value);
}

static std::optional<PreferenceValue> fromCbor(const QCborValue &value)
{
    switch (value.type()) {
    case QCborValue::String: return value.toString();
    case QCborValue::False: return false;
    case QCborValue::True: return true;
    case QCborValue::Integer: return value.toInteger();
    case QCborValue::Double: return value.toDouble();
    case QCborValue::ByteArray: return value.toByteArray();
    case QCborValue::Array: {
        QStringList texts;
        for (const QCborValue &text : value.toArray()) {
            // One element that isn't a text makes the whole array unknown, so that it is kept as
            // it is instead of losing a part.
            if (!text.isString())
                return {};
            texts << text.toString();
        }
        return texts;
    }
    default: return {};
    }
}

namespace {

struct Stored
{
    PreferenceStore::Entries entries;
    QCborMap others; ///< values of kinds that only another version knows: they are written back as they are
};

} // namespace

// `map` comes with the unknown values. Entries go in afterwards, so a value set under the same key
// replaces the unknown one.
static QByteArray encoded(const PreferenceStore::Entries &entries, QCborMap map)
{
    for (const auto &[key, value] : entries)
        map.insert(key, toCbor(value));
    return map.toCborValue().toCbor();
}

/// None if these are not preferences.
static std::optional<Stored> decoded(const QByteArray &content)
{
    QCborParserError error;
    const QCborValue map = QCborValue::fromCbor(content, &error);
    if (error.error != QCborError::NoError || !map.isMap())
        return {};
    Stored found;
    for (const auto &[key, content] : map.toMap()) {
        if (auto value = key.isString() ? fromCbor(content) : std::nullopt)
            found.entries.emplace(key.toString(), *std::move(value));
        else
            found.others.insert(key, content);
    }
    return found;
}

/// What the file holds; empty if there is no such file yet. A damaged one is set aside first.
static Result<Stored, FileError> stored(const QString &path)
{
    std::error_code ignored;
    const auto place = std::filesystem::status(path.toStdString(), ignored);
    if (place.type() == std::filesystem::file_type::not_found)
        return Stored();

    QByteArray content;
    if (!std::filesystem::is_other(place)) { // opening a named pipe would wait for ever
        PrivateFile::closeToOthers(path);
        QFile file(path);
        if (file.open(QIODevice::ReadOnly))
            content = file.readAll();
        // Covers opening and reading. The file stays where it is then, as its content may well be
        // intact.
        if (file.error() != QFile::NoError)
            return FileError{u"%1 can't be read: %2"_s.arg(path, file.errorString())};
    }
    // Empty content is no CBOR map either, so an empty file or a named pipe is set aside like a
    // damaged one.
    if (auto found = decoded(content))
        return *std::move(found);
    // An empty store may be returned only when the file is out of the way, or the next save would
    // overwrite it.
    if (!Files::moveAside(path))
        return FileError{u"%1 is damaged and can't be set aside."_s.arg(path)};
    return Stored();
}

namespace {

/// Answers from memory. A thread of its own saves what has changed, so that nobody waits for the disk.
class FileStore : public PreferenceStore
{
public:
    explicit FileStore(QString path) : m_path(std::move(path))
    {
        // Runs before the thread exists and so needs no `m_saving`. Later calls come from flush,
        // which holds it.
        read();
        m_saver = std::jthread([this](const std::stop_token &stop) { saveChanges(stop); });
    }

    void flush() override;
    bool isRead() const override { return m_isRead; }

protected:
    void changed() override
    {
        // Needs `m_guard` held by the caller, as the saver reads this plain number under it.
        ++m_changes;
        m_hasChanged.notify_one();
    }

private:
    bool read();
    void saveChanges(const std::stop_token &stop);
    void fail(const QString &what, const FileError &error);

    const QString m_path;
    QCborMap m_others;
    quint64 m_changes = 0;
    std::condition_variable_any m_hasChanged;

    std::mutex m_saving; // only one thread saves at a time, or an older state could replace a newer one
    // The count that the file is up to, guarded by `m_saving`. With 5 here and 7 in `m_changes`,
    // two changes are still unsaved.
    quint64 m_savedChanges = 0;
    // Atomic, since isRead looks at it without a lock.
    std::atomic_bool m_isRead = false;
    std::atomic_bool m_isFailing = false;

    std::jthread m_saver; // the last member: it ends first, having saved
};

} // namespace

bool FileStore::read()
{
    const auto found = stored(m_path);
    if (!found) {
        fail(u"Your settings are away. "_s, found.error());
        return false;
    }
    // Still false at the first read, so only a recovery is announced.
    if (m_isFailing.exchange(false))
        StorageNews::tellSaved(m_path, u"Your settings are back. Start Brillhaven again to have them all."_s);
    const std::scoped_lock lock(m_guard);
    m_entries.insert(found->entries.begin(), found->entries.end()); // keeps what was set meanwhile
    m_others = found->others;
    m_isRead = true;
    return true;
}

void FileStore::saveChanges(const std::stop_token &stop)
{
    quint64 seen = 0;
    for (bool isLast = false; !isLast;) {
        {
            std::unique_lock lock(m_guard);
            // Comparing counts catches a change that comes during flush: if 7 was seen and the
            // count is 8 by now, the wait ends at once.
            const auto hasNews = [&] { return m_changes != seen; };
            // This wait also ends without news, and flush then tries again, as the file is still
            // unread or behind.
            if (m_isFailing) // a full disk, a network folder that is away: the next try may succeed
                m_hasChanged.wait_for(lock, stop, 5s, hasNews);
            else
                m_hasChanged.wait(lock, stop, hasNews);
            // The condition is never true, so further changes don't cut the pause short, but a
            // request to stop does.
            m_hasChanged.wait_for(lock, stop, 100ms, [] { return false; }); // a moving slider sets many values in a row
            seen = m_changes;
            // Leads to one more flush before the loop ends, which saves the last changes.
            isLast = stop.stop_requested();
        }
        flush();
    }
}

void FileStore::flush()
{
    // Taken before `m_guard`, here and on the way through read. The opposite order elsewhere could
    // lock both threads up.
    const std::scoped_lock saving(m_saving);
    if (!m_isRead && !read())
        return;
    Entries entries;
    QCborMap others;
    quint64 changes = 0;
    {
        const std::scoped_lock lock(m_guard);
        if (m_changes == m_savedChanges)
            return;
        entries = m_entries;
        others = m_others;
        changes = m_changes;
    }

    const QString folder = QFileInfo(m_path).path();
    // Parent folders get the usual permissions, and only the last one is closed to others. If it
    // exists already, mkdir leaves it alone.
    QDir().mkpath(QFileInfo(folder).path());
    QDir().mkdir(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    const auto saved = Files::replace(m_path, encoded(entries, others), Files::Readers::OwnerOnly);
    if (!saved)
        return fail(u"Settings are not saved: "_s, saved.error());
    // Takes the count from the time of the copy. If that was 7 and `m_changes` has reached 9
    // during the write, the two new changes still count as unsaved.
    m_savedChanges = changes;
    if (m_isFailing.exchange(false))
        StorageNews::tellSaved(m_path, u"Settings are saved now."_s);
}

void FileStore::fail(const QString &what, const FileError &error)
{
    // Only the first failure in a row is told, as the saver repeats its attempt every few seconds.
    if (m_isFailing.exchange(true))
        return;
    log(u"[Settings] "_s + error.sentence);
    StorageNews::tellUnsaved(m_path, what + error.sentence);
}

std::unique_ptr<PreferenceStore> FilePreferences::open(const QString &name)
{
    return std::make_unique<FileStore>(u"%1/%2.cbor"_s.arg(m_folder, name));
}
