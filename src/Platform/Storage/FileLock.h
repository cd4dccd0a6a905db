#pragma once

#include <QByteArray>
#include <QString>

#include <chrono>
#include <functional>
#include <optional>

/// A file that one process holds at a time: until the object or the process ends. Children never inherit it. Nobody but
/// its owner can open it; if another user holds it from before, a new file takes its place.
class FileLock
{
public:
    explicit FileLock(QString path) : m_path(std::move(path)) {}
    ~FileLock();
    FileLock(const FileLock &) = delete;
    FileLock &operator=(const FileLock &) = delete;

    const QString &path() const { return m_path; }

    enum class Outcome { Taken, HeldElsewhere, NotOpened };
    /// Creates file and folder. Blocks for at most `patience` while somebody else holds it.
    Outcome take(std::chrono::milliseconds patience = {});
    /// In place: a new file of the same name would not be locked.
    void replaceContent(const QByteArray &content);

    /// By the kernel's table of locks: whether somebody else holds the file, and this user doesn't.
    static bool isHeldByStranger(const QByteArray &locks, quint64 inode, uint user,
                                 const std::function<std::optional<uint>(int pid)> &userOf);

private:
    bool open();
    bool replaceIfStrangersHoldIt();

    QString m_path;
    int m_descriptor = -1;
};
