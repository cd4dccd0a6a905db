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
    // The time of the last access stays, as it tells when another program has read the file. Only the owner may ask that.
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

    qsizetype rest = 0; // of a character that was cut
    while (start > 0 && rest < std::min<qsizetype>(3, content.size()) && (content[rest] & 0xC0) == 0x80)
        ++rest;
    // What a writer has begun at the end is left out as well: the decoder keeps it for a next call.
    QStringDecoder decoder(QStringDecoder::Utf8);
    const QString text = decoder(QByteArrayView(content).sliced(rest));
    return decoder.hasError() ? std::nullopt : std::optional(text);
}

/// A full disk still takes a part, and only the next try tells what is wrong.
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

/// What a kill left there may hold a key that the user has deleted since. Before our first file in that folder, so
/// that none under way is taken for one.
static void removeUnfinishedOnce(const QString &folder)
{
    static std::mutex guard;
    static auto &swept = *new QSet<QString>; // never ends: another thread may still save
    const std::scoped_lock lock(guard);
    QDir place(folder);
    if (const QString name = place.canonicalPath(); !swept.contains(name)) {
        swept << name;
        for (const QString &file : place.entryList({u'*' + unfinishedMark + "??????"_L1}, QDir::Files | QDir::Hidden))
            place.remove(file);
    }
}

/// The same for a file that nobody else may ever open: QSaveFile lets others in until its mode is changed.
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
    const QByteArray name = QFile::encodeName(file.fileName()); // only now it gets one: a kill before leaves nothing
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
    if (!problem.isEmpty() && noFolder) // without it, the file would only say that there is none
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
    PrivateFile::closeToOthers(path); // its like is the owner's alone, and nobody looks at this one again
    const bool isMoved = QFile::rename(path, aside); // never overwrites
    log(isMoved ? u"[Files] %1 can't be read; kept as %2"_s.arg(file.fileName(), QFileInfo(aside).fileName())
                : u"[Files] %1 can't be read, nor kept under another name"_s.arg(path));
    if (isMoved && StorageNews::toldLoss(path).isEmpty())
        StorageNews::tell(u"%1 was damaged: %2. It is kept as %3, and a new one was begun."_s.arg(
            file.fileName(), StorageNews::loss(path), aside));
    return isMoved;
}
