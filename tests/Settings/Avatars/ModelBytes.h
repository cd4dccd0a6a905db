#pragma once

#include <QByteArray>
#include <QtEndian>

/// A GLB file of that description.
inline QByteArray modelBytes(const QByteArray &json = R"({"extensionsUsed":["VRM"]})")
{
    const quint32_le version(2), total(quint32(20 + json.size())), length(quint32(json.size()));
    const auto bytes = [](const quint32_le &word) { return QByteArray(reinterpret_cast<const char *>(&word), 4); };
    return "glTF" + bytes(version) + bytes(total) + bytes(length) + "JSON" + json;
}
