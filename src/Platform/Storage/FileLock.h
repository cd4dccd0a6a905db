#pragma once

#include <QByteArray>
#include <QString>

#include <chrono>

/// A file that one process holds at a time: until the object or the process ends. Children never inherit it. Only its
/// owner can open it.
class FileLock
{
public:
    explicit FileLock(QString path) : m_path(std::move(path)) {}
    ~FileLock();
    FileLock(const FileLock &) = delete;
    FileLock &operator=(const FileLock &) = delete;

    const QString &path() const { return m_path; }

    enum class Outcome { Taken, HeldElsewhere, NotOpened };
    /// Creates file and folder. Blocks for at most `patience` while another process holds the file.
    Outcome take(std::chrono::milliseconds patience = {});
    /// Writes into the held file: a new file of the same name would not be locked.
    void replaceContent(const QByteArray &content);

private:
    void open();

    QString m_path;
    int m_descriptor = -1;
};
