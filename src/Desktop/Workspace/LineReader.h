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
    /// Whether the last line belongs to a private key that begins above it. By itself, nothing tells it from other text.
    bool isInKey() const { return m_isInKey; }
    /// The file could not be opened or read on, or the time is over.
    bool hasFailed() const { return m_hasFailed; }

private:
    void lookForKey(const QByteArray &line);

    const ToolDeadline &m_deadline;
    QFile m_file;
    QByteArray m_chunk;
    qsizetype m_position = 0;
    bool m_hasFailed = false;
    bool m_hasEnded = false;
    bool m_isInKey = false;
    bool m_isKeyOpen = false; ///< the next line may belong to it
};
