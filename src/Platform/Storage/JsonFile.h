#pragma once

#include "Platform/Json.h"
#include "Platform/Storage/Files.h"

/// Files in which the program keeps one list or record: a `T` that `Json::as` reads and `Json::from` writes.
namespace JsonFile {

/// The object or list in the file; undefined if there is none.
QJsonValue read(const QString &path);

/// Whether `load` could not read the file, although it exists. The program then runs without its content.
bool wasMissed(const QString &path);

/// Gives the file, if there is one, another name.
Result<std::monostate, FileError> keepDamaged(const QString &path);

/// The failure of `save` for a content that `load` could not read.
FileError unreadableContent(const QString &path);

/// `now`, with all members of `stored` that this version doesn't know: a newer version may have written them.
/// `understood` is what this version reads from `stored`. Records in a list are known by their "id".
QJsonValue keepingTheRest(const QJsonValue &now, const QJsonValue &understood, const QJsonValue &stored);

/// Tells the user, once, if there is a file whose content can't be read.
void noteContent(const QString &path, bool isRead);
/// What the user was told, if the last `load` could not read the file. To say that there is nothing would then be
/// untrue.
QString missingContent(const QString &path);

/// The content of the file; none if there is no file, or if it doesn't read as a `T`.
template<typename T>
std::optional<T> load(const QString &path)
{
    const auto content = Json::as<T>(read(path));
    noteContent(path, content.has_value());
    return content;
}

struct Form
{
    QJsonDocument::JsonFormat layout = QJsonDocument::Compact;
    Files::Readers readers = Files::Readers::AsBefore;
};

/// Replaces the file, but keeps what only a newer version knows of its records. A file that `load` can't read, or could
/// not when it was loaded, is first kept under another name: it may have only one wrong entry. Fails if `load` could
/// not read the new content.
template<typename T>
Result<std::monostate, FileError> save(const QString &path, const T &content, Form form = {})
{
    QJsonValue now = Json::from(content);
    if (!Json::as<T>(Json::parse(Json::text(now))))
        return unreadableContent(path);
    const QJsonValue stored = read(path);
    const auto understood = Json::as<T>(stored);
    if (!wasMissed(path) && understood)
        now = keepingTheRest(now, Json::from(*understood), stored);
    else if (const auto kept = keepDamaged(path); !kept)
        return kept;
    return Files::replace(path, Json::text(now, form.layout), form.readers);
}

} // namespace JsonFile
