#pragma once

#include "Platform/Json.h"
#include "Platform/Storage/Files.h"

/// Files in which the program keeps one list or record: a `T` that `Json::as` reads and `Json::from` writes.
namespace JsonFile {

/// The object or list in the file; undefined if there is none.
QJsonValue read(const QString &path);

/// Whether `load` has given nothing for the file that lies there: its reader has gone on without the content.
bool wasMissed(const QString &path);

/// If there is a file, it gets another name.
Result<std::monostate, FileError> keepDamaged(const QString &path);

FileError unreadableContent(const QString &path);

/// `now`, with all that is stored beyond what was `understood` of it and hasn't changed since: a newer version may have
/// written it. Records in a list are known by their "id".
QJsonValue keepingTheRest(const QJsonValue &now, const QJsonValue &understood, const QJsonValue &stored);

/// Tells the user, once, if there is a file and he will miss what is in it.
void noteContent(const QString &path, bool isRead);
/// What he was told, if that is so since the last `load`. "Nothing there" would be untrue then.
QString missingContent(const QString &path);

/// Nothing if there is no file, or none that reads as a `T`.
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

/// Replaces the file, but for what only a newer version knows of its records. An old one that `load` gives nothing for is
/// kept under another name first: it may have one wrong entry. So is one that could not be opened when it was loaded.
/// Fails if `load` would give nothing for the new one.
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
