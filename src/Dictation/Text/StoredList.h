#pragma once

#include "Platform/Storage/BackgroundWriter.h"
#include "Platform/Storage/JsonFile.h"

#include <future>

/// A list of the main thread whose private file is read and written on another. No failure is reported.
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

    StoredList(const QString &path, std::function<Loaded(const QString &path)> load) : m_path(path)
    {
        const auto result = std::make_shared<std::promise<QList<Entry>>>();
        m_loading = result->get_future();
        m_writer.submit([path, load, result] {
            const Loaded loaded = load(path);
            result->set_value(loaded.entries);
            if (loaded.needsSaving)
                write(path, loaded.entries);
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
        m_writer.submit([path = m_path, list = entries()] { write(path, list); });
    }

    void flush() { m_writer.flush(); }

private:
    static void write(const QString &path, const QList<Entry> &list)
    {
        (void)JsonFile::save(path, list, {.readers = Files::Readers::OwnerOnly});
    }

    const QString m_path;
    mutable std::future<QList<Entry>> m_loading;
    mutable QList<Entry> m_entries;
    BackgroundWriter m_writer;
};
