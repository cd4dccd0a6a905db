#pragma once

#include "Desktop/Workspace/ToolDeadline.h"

#include <QFile>

#include <optional>

/// The lines of a file of any size, as if it were split at each line feed: after a last one comes an empty line.
class LineReader
{
public:
    /// What a line has beyond that is dropped, from a whole character on.
    static constexpr qsizetype longestLine = 1 << 20;

    /// Opens regular files only: a named pipe or a device may never end.
    LineReader(const QString &path, const ToolDeadline &deadline);

    std::optional<QByteArray> next();
    /// The file could not be opened or read on, or the time is over.
    bool hasFailed() const { return m_hasFailed; }

private:
    const ToolDeadline &m_deadline;
    QFile m_file;
    QByteArray m_chunk;
    qsizetype m_position = 0;
    bool m_hasFailed = false;
    bool m_hasEnded = false;
};
