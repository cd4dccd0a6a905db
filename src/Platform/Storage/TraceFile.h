#pragma once

#include <QString>
#include <QThreadPool>

/// A log in a folder where other users may write too. Only its owner can read it. Writing is done in the background,
/// and failures are ignored. Safe from any thread.
class TraceFile
{
public:
    /// `Recent`: a file that has reached `fullSize` becomes "NAME.1", in place of the one before.
    enum class Keeps { Everything, Recent };
    static constexpr qint64 fullSize = 2 * 1024 * 1024;

    explicit TraceFile(QString path, Keeps keeps = Keeps::Everything);

    void append(const QString &line);

private:
    const QString m_path;
    const Keeps m_keeps;
    QThreadPool m_thread;
};
