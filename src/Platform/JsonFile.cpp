#include "Platform/JsonFile.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

QJsonValue JsonFile::read(const QString &path)
{
    QFile file(path);
    if (!QFileInfo(path).isFile() || !file.open(QIODevice::ReadOnly)) // opening a named pipe may wait for ever
        return QJsonValue::Undefined;
    return Json::parse(file.readAll());
}

Result<std::monostate, FileError> JsonFile::keepDamaged(const QString &path)
{
    const QFileInfo file(path);
    if (file.exists() && !Files::moveAside(path))
        return FileError{u"%1 can't be read, nor kept under another name. Nothing was saved."_s.arg(file.fileName())};
    return std::monostate();
}

FileError JsonFile::unreadableContent(const QString &path)
{
    return {u"%1 could not be saved: it could not be read again."_s.arg(QFileInfo(path).fileName())};
}
