#pragma once

#include <QString>
#include <QThreadPool>

/// A log that only grows, in a folder where other users may write too. Only its owner can read it. Nobody waits for
/// it, and failures are ignored. Safe from any thread.
class TraceFile
{
public:
    explicit TraceFile(QString path) : m_path(std::move(path)) { m_thread.setMaxThreadCount(1); }

    void append(const QString &line);

private:
    const QString m_path;
    QThreadPool m_thread;
};
