#pragma once

#include "Platform/Storage/BackgroundWriter.h"
#include "Platform/Storage/JsonFile.h"

#include <future>

/// A list of the main thread whose private file is read and written on another.
///
/// Reading begins at once. Whoever comes before it has ended waits for it, so nobody ever sees or saves half a list.
template<typename Entry>
class StoredList
{
public:
    struct Loaded
    {
        QList<Entry> entries;
        bool needsSaving = false;
    };

    /// `content` as for `BackgroundWriter`.
    StoredList(QString content, const QString &path, std::function<Loaded(const QString &path)> load)
        : m_path(path), m_writer(std::move(content))
    {
        const auto result = std::make_shared<std::promise<QList<Entry>>>();
        m_loading = result->get_future();
        m_writer.submit([path, load, result] {
            const Loaded loaded = load(path);
            result->set_value(loaded.entries);
            if (loaded.needsSaving)
                std::ignore = write(path, loaded.entries); // the next start finds the same
            return std::monostate();
        });
    }

    const QList<Entry> &entries() const
    {
        if (m_loading.valid())
            m_entries = m_loading.get();
        return m_entries;
    }

    void setEntries(QList<Entry> list)
    {
        entries();
        m_entries = std::move(list);
    }

    void save()
    {
        m_writer.submit([path = m_path, list = entries()] { return write(path, list); });
    }

    void flush() { m_writer.flush(); }

private:
    static Result<std::monostate, FileError> write(const QString &path, const QList<Entry> &list)
    {
        return JsonFile::save(path, list, {.readers = Files::Readers::OwnerOnly});
    }

    const QString m_path;
    mutable std::future<QList<Entry>> m_loading;
    mutable QList<Entry> m_entries;
    BackgroundWriter m_writer;
};
