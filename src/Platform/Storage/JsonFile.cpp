/*
 * Keeps a save from destroying what the program could not read or doesn't know. `load` reports its
 * outcome to `noteContent`, which remembers the files that exist but were not understood. `save`
 * then either merges the stored members into the new content with `keepingTheRest`, or has
 * `keepDamaged` move the file aside before it writes. The set of missed files is shared by all
 * threads under its mutex and compares paths as they are spelled, so a file must be loaded and
 * saved under the same spelling.
 */
#include "Platform/Storage/JsonFile.h"

#include "Platform/Storage/StorageNews.h"

#include <QFileInfo>
#include <QHash>
#include <QSet>

#include <cerrno>
#include <mutex>

#include <unistd.h>

using namespace Qt::StringLiterals;

static std::mutex missedGuard;
static QSet<QString> missedFiles; ///< files that exist and that `load` could not read: saving would write over them

static bool isSurelyAbsent(const QString &path)
{
    // Any other error, such as a folder that may not be searched, leaves open whether the file
    // exists, so it counts as present.
    return ::access(QFile::encodeName(path).constData(), F_OK) != 0 && (errno == ENOENT || errno == ENOTDIR);
}

QJsonValue JsonFile::read(const QString &path)
{
    const std::optional<QByteArray> content = Files::read(path);
    return content ? Json::parse(*content) : QJsonValue::Undefined;
}

void JsonFile::noteContent(const QString &path, bool isRead)
{
    if (!isRead && isSurelyAbsent(path))
        return;
    const std::scoped_lock lock(missedGuard);
    if (isRead) {
        missedFiles.remove(path);
        return StorageNews::endLoss(path);
    }
    missedFiles << path;
    const QFileInfo file(path);
    StorageNews::tellLoss(
        path,
        u"%1 could not be read: %2. It is kept in %3."_s.arg(file.fileName(), StorageNews::loss(path), file.path()));
}

bool JsonFile::wasMissed(const QString &path)
{
    const std::scoped_lock lock(missedGuard);
    return missedFiles.contains(path);
}

QString JsonFile::missingContent(const QString &path)
{
    return StorageNews::toldLoss(path);
}

Result<std::monostate, FileError> JsonFile::keepDamaged(const QString &path)
{
    const QFileInfo file(path);
    // A file that is surely absent needs no new name. If the move fails, the path stays among the
    // missed ones, and the next save tries again.
    if (!isSurelyAbsent(path) && !Files::moveAside(path))
        return FileError{u"%1 can't be read, nor kept under another name. Nothing was saved."_s.arg(file.fileName())};
    const std::scoped_lock lock(missedGuard);
    missedFiles.remove(path);
    return std::monostate();
}

static QJsonArray keepingTheRestOfEach(QJsonArray now, const QJsonArray &understood, const QJsonArray &stored)
{
    QHash<QString, qsizetype> places;
    // Places match only if both lists have the same length. If an entry was dropped in reading,
    // position 2 of one could be position 3 of the other, so nothing is merged then.
    for (qsizetype at = 0; at < understood.size() && understood.size() == stored.size(); ++at)
        places.insert(understood[at]["id"_L1].toString(), at);
    // Entries without a text as "id" all share the empty key and must not be taken for one
    // another.
    places.remove(QString());
    for (QJsonValueRef each : now) {
        if (const auto place = places.constFind(QJsonValue(each)["id"_L1].toString()); place != places.cend())
            each = JsonFile::keepingTheRest(each, understood[*place], stored[*place]);
    }
    return now;
}

QJsonValue JsonFile::keepingTheRest(const QJsonValue &now, const QJsonValue &understood, const QJsonValue &stored)
{
    // Covers members that are unknown too: both sides are then undefined, and the stored value is
    // kept.
    if (now == understood)
        return stored;
    if (now.isArray() && understood.isArray() && stored.isArray())
        return keepingTheRestOfEach(now.toArray(), understood.toArray(), stored.toArray());
    // Another "id" means another record, which must not inherit members from the old one.
    if (!now.isObject() || !understood.isObject() || !stored.isObject() || now["id"_L1] != understood["id"_L1])
        return now;
    QJsonObject merged = now.toObject();
    const QJsonObject before = stored.toObject();
    // With {"a":1,"b":2,"x":3} stored, {"a":1,"b":2} understood and {"a":5} now, "a" becomes 5 and
    // "x" stays 3. "b" yields undefined, and inserting that removes the key, so a deleted member
    // does not come back.
    for (auto each = before.begin(); each != before.end(); ++each)
        merged.insert(each.key(), keepingTheRest(now[each.key()], understood[each.key()], each.value()));
    return merged;
}

FileError JsonFile::unreadableContent(const QString &path)
{
    return {u"%1 could not be saved: it could not be read again."_s.arg(QFileInfo(path).fileName())};
}
