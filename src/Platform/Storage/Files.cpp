#include "Platform/Storage/Files.h"

#include "Platform/Log.h"
#include "Platform/Storage/PrivateFile.h"
#include "Platform/Storage/StorageNews.h"

#include <QDir>
#include <QFileInfo>
#include <QSaveFile>
#include <QSet>
#include <QStringDecoder>
#include <QTemporaryFile>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <mutex>

#include <fcntl.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

static bool openPlainFile(QFile &file)
{
    if (!QFileInfo(file).isFile()) // opening a named pipe may wait for ever
        return false;
    // Leaves the file's time of last access alone, as that tells when another program has read it. Only the owner may
    // do so.
    const int quiet = ::open(QFile::encodeName(file.fileName()).constData(), O_RDONLY | O_CLOEXEC | O_NOATIME);
    constexpr auto mode = QIODevice::ReadOnly | QIODevice::Unbuffered;
    return quiet < 0 ? file.open(mode) : file.open(quiet, mode, QFile::AutoCloseHandle);
}

std::optional<QByteArray> Files::read(const QString &path)
{
    QFile file(path);
    return openPlainFile(file) ? std::optional(file.readAll()) : std::nullopt;
}

QByteArray Files::firstBytes(const QString &path, qint64 bytes)
{
    QFile file(path);
    return openPlainFile(file) ? file.read(std::min(file.size(), bytes)) : QByteArray();
}

QByteArray Files::lastBytes(const QString &path, qint64 bytes)
{
    QFile file(path);
    if (!openPlainFile(file))
        return {};
    const qint64 size = file.size();
    return file.seek(std::max<qint64>(0, size - bytes)) ? file.read(std::min(size, bytes)) : QByteArray();
}

std::optional<QString> Files::tail(const QString &path, qint64 bytes)
{
    QFile file(path);
    if (!openPlainFile(file))
        return {};
    const qint64 start = std::max<qint64>(0, file.size() - bytes);
    if (!file.seek(start))
        return {};
    const QByteArray content = file.read(bytes);

    qsizetype rest = 0; // the bytes of a character whose beginning was cut off
    while (start > 0 && rest < std::min<qsizetype>(3, content.size()) && (content[rest] & 0xC0) == 0x80)
        ++rest;
    // A character that is only half written at the end is left out too: the decoder keeps it for a next call.
    QStringDecoder decoder(QStringDecoder::Utf8);
    const QString text = decoder(QByteArrayView(content).sliced(rest));
    return decoder.hasError() ? std::nullopt : std::optional(text);
}

/// A full disk still takes a part of the content, and only the next try tells what is wrong.
static bool writeAll(QFileDevice &file, QByteArrayView content)
{
    while (!content.isEmpty()) {
        const qint64 written = file.write(content.data(), content.size());
        if (written <= 0)
            return false;
        content = content.sliced(written);
    }
    return file.flush() || file.flush();
}

/// Returns what went wrong.
static QString replaceKeepingMode(const QString &path, const QByteArray &content)
{
    QSaveFile file(path);
    const bool isReplaced = file.open(QIODevice::WriteOnly) && writeAll(file, content) && file.commit();
    return isReplaced ? QString() : file.errorString();
}

static constexpr auto unfinishedMark = ".brillhaven-unsaved-"_L1;

/// If the program was killed while it saved, a temporary file is left, which may hold a key that the user has deleted
/// since. Such files are removed before the first save in a folder, when none of them can be in use.
static void removeUnfinishedOnce(const QString &folder)
{
    static std::mutex guard;
    static auto &swept = *new QSet<QString>; // never destroyed: another thread may save while the process ends
    const std::scoped_lock lock(guard);
    QDir place(folder);
    if (const QString name = place.canonicalPath(); !swept.contains(name)) {
        swept << name;
        for (const QString &file : place.entryList({u'*' + unfinishedMark + "??????"_L1}, QDir::Files | QDir::Hidden))
            place.remove(file);
    }
}

/// Replaces a file that no other user may ever open: with QSaveFile others could, until its mode is changed.
static QString replacePrivately(const QString &path, const QByteArray &content)
{
    const QFileInfo old(path);
    const QString target = old.isSymLink() && old.exists() ? old.canonicalFilePath() : path;
    if (old.isDir())
        return qt_error_string(EISDIR);
    removeUnfinishedOnce(QFileInfo(target).path());
    QTemporaryFile file(target + unfinishedMark + "XXXXXX"_L1);
    if (!file.open() || !writeAll(file, content))
        return file.errorString();
    if (::fsync(file.handle()) != 0)
        return qt_error_string(errno);
    const QByteArray name = QFile::encodeName(file.fileName()); // Qt gives the file a name only when it is asked for it
    if (std::rename(name.constData(), QFile::encodeName(target).constData()) != 0)
        return qt_error_string(errno);
    file.setAutoRemove(false);
    return {};
}

Result<std::monostate, FileError> Files::replace(const QString &path, const QByteArray &content, Readers readers)
{
    const QFileInfo file(path);
    std::error_code noFolder;
    std::filesystem::create_directories(QFile::encodeName(file.path()).toStdString(), noFolder);
    QString problem =
        readers == Readers::OwnerOnly ? replacePrivately(path, content) : replaceKeepingMode(path, content);
    if (!problem.isEmpty() && noFolder) // tell why there is no folder, not that the file can't be in it
        problem = qt_error_string(noFolder.value());
    if (!problem.isEmpty())
        return FileError{u"%1 could not be saved: %2."_s.arg(file.fileName(), problem)};
    return std::monostate();
}

bool Files::moveAside(const QString &path)
{
    const QFileInfo file(path);
    const QString suffix = file.suffix().isEmpty() ? QString() : u'.' + file.suffix();
    QString aside;
    for (int number = 1; aside.isEmpty() || QFileInfo::exists(aside); ++number)
        aside = file.path() + u'/' + file.completeBaseName() + u".damaged"_s
            + (number > 1 ? QString::number(number) : QString()) + suffix;
    PrivateFile::closeToOthers(path); // it may hold what only the user should read, and stays there for good
    const bool isMoved = QFile::rename(path, aside); // never overwrites
    log(isMoved ? u"[Files] %1 can't be read; kept as %2"_s.arg(file.fileName(), QFileInfo(aside).fileName())
                : u"[Files] %1 can't be read, nor kept under another name"_s.arg(path));
    if (isMoved && StorageNews::toldLoss(path).isEmpty())
        StorageNews::tell(u"%1 was damaged: %2. It is kept as %3, and a new one was begun."_s.arg(
            file.fileName(), StorageNews::loss(path), aside));
    return isMoved;
}
