#pragma once

#include <QString>
#include <QThreadPool>

/// A log in a folder where other users may write too. Only its owner can read it. One that has reached `fullSize` becomes
/// "NAME.1", in place of the one before. Writing is done in the background, and failures are ignored. Safe from any thread.
class TraceFile
{
public:
    static constexpr qint64 fullSize = 2 * 1024 * 1024;

    explicit TraceFile(QString path);

    void append(const QString &line);

private:
    const QString m_path;
    QThreadPool m_thread;
};
