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
            if (!text.isString())
                return {};
            texts << text.toString();
        }
        return texts;
    }
    default: return {};
    }
}

static QByteArray encoded(const PreferenceStore::Entries &entries)
{
    QCborMap map;
    for (const auto &[key, value] : entries)
        map.insert(key, toCbor(value));
    return map.toCborValue().toCbor();
}

/// None if these are not preferences.
static std::optional<PreferenceStore::Entries> decoded(const QByteArray &content)
{
    QCborParserError error;
    const QCborValue map = QCborValue::fromCbor(content, &error);
    if (error.error != QCborError::NoError || !map.isMap())
        return {};
    PreferenceStore::Entries entries;
    for (const auto &[key, stored] : map.toMap()) {
        if (auto value = fromCbor(stored))
            entries.emplace(key.toString(), *std::move(value));
    }
    return entries;
}

namespace {

/// Answers from memory. A thread of its own saves what has changed, so that nobody waits for the disk.
class FileStore : public PreferenceStore
{
public:
    FileStore(QString path, Entries entries) : m_path(std::move(path))
    {
        m_entries = std::move(entries);
        m_saver = std::jthread([this](const std::stop_token &stop) { saveChanges(stop); });
    }

    void flush() override;

protected:
    void changed() override
    {
        ++m_changes;
        m_hasChanged.notify_one();
    }

private:
    void saveChanges(const std::stop_token &stop);

    const QString m_path;
    quint64 m_changes = 0;
    std::condition_variable_any m_hasChanged;

    std::mutex m_saving; // one at a time, lest an older state replace a newer one
    quint64 m_savedChanges = 0;
    std::atomic_bool m_isFailing = false;

    std::jthread m_saver; // the last member: it ends first, having saved
};

} // namespace

void FileStore::saveChanges(const std::stop_token &stop)
{
    quint64 seen = 0;
    for (bool isLast = false; !isLast;) {
        {
            std::unique_lock lock(m_guard);
            const auto hasNews = [&] { return m_changes != seen; };
            if (m_isFailing) // a full disk: the next try may succeed
                m_hasChanged.wait_for(lock, stop, 5s, hasNews);
            else
                m_hasChanged.wait(lock, stop, hasNews);
            m_hasChanged.wait_for(lock, stop, 100ms, [] { return false; }); // a slider writes often: gather
            seen = m_changes;
            isLast = stop.stop_requested();
        }
        flush();
    }
}

void FileStore::flush()
{
    const std::scoped_lock saving(m_saving);
    Entries entries;
    quint64 changes = 0;
    {
        const std::scoped_lock lock(m_guard);
        if (m_changes == m_savedChanges)
            return;
        entries = m_entries;
        changes = m_changes;
    }

    const QString folder = QFileInfo(m_path).path();
    QDir().mkpath(QFileInfo(folder).path());
    QDir().mkdir(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    const auto saved = Files::replace(m_path, encoded(entries), Files::Readers::OwnerOnly);
    if (saved) {
        m_savedChanges = changes;
    } else if (!m_isFailing) {
        log(u"[Settings] "_s + saved.error().sentence);
        StorageNews::tell(u"Settings are not saved: "_s + saved.error().sentence);
    }
    m_isFailing = !saved;
}

std::unique_ptr<PreferenceStore> FilePreferences::open(const QString &name)
{
    const QString path = u"%1/%2.cbor"_s.arg(m_folder, name);
    std::error_code ignored;
    const auto place = std::filesystem::status(path.toStdString(), ignored);
    if (place.type() == std::filesystem::file_type::not_found)
        return std::make_unique<FileStore>(path, PreferenceStore::Entries());

    QByteArray content;
    if (!std::filesystem::is_other(place)) { // opening a named pipe would wait for ever
        PrivateFile::closeToOthers(path);
        QFile file(path);
        if (file.open(QIODevice::ReadOnly))
            content = file.readAll();
        if (file.error() != QFile::NoError) {
            log(u"[Settings] %1 can't be read: %2"_s.arg(path, file.errorString()));
            return nullptr;
        }
    }

    auto entries = decoded(content);
    if (!entries && !Files::moveAside(path))
        return nullptr;
    return std::make_unique<FileStore>(path, std::move(entries).value_or(PreferenceStore::Entries()));
}
