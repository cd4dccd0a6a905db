#pragma once

#include "Platform/Storage/FileStamp.h"
#include "Sessions/Discovery/BoundedCache.h"

/// What was read from files, as long as they stay unchanged. Safe from any thread.
template<typename Value>
class FileCache
{
public:
    /// Calls `read(path)` unless the file was read with this stamp. The stamp is older than the reading, so what is
    /// written in between is read next time.
    template<typename Read>
    Value get(const StampedFile &file, Read read)
    {
        if (auto known = m_entries.find(file.path); known && known->stamp == file.stamp)
            return std::move(known->value);
        Value value = read(file.path);
        m_entries.store(file.path, {file.stamp, value});
        return value;
    }

    /// An empty value if there is no such file.
    template<typename Read>
    Value get(const QString &path, Read read)
    {
        const auto file = StampedFile::at(path);
        return file ? get(*file, read) : Value();
    }

private:
    struct Entry
    {
        FileStamp stamp;
        Value value;
    };
    BoundedCache<Entry> m_entries;
};
