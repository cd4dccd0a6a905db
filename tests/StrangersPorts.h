#pragma once

#include "Platform/Network/LoopbackPort.h"
#include "Platform/Storage/Files.h"

#include <QRegularExpression>
#include <QTemporaryDir>

/// While there is one, all servers of this machine seem to be another user's: those that listened when it was made.
class StrangersPorts
{
public:
    StrangersPorts()
    {
        static const QRegularExpression userOfListener(QStringLiteral("(?m)^(\\s*\\S+ \\S+ \\S+ 0A \\S+ \\S+ \\S+\\s+)\\d+"));
        QString lines;
        for (const QString &table : m_before)
            lines += QString::fromLatin1(Files::read(table).value_or(QByteArray()));
        const QString path = m_folder.filePath(QStringLiteral("tcp"));
        std::ignore = Files::replace(path, lines.replace(userOfListener, QStringLiteral("\\14242")).toLatin1());
        LoopbackPort::tables() = {path};
    }
    ~StrangersPorts() { LoopbackPort::tables() = m_before; }

private:
    const QStringList m_before = LoopbackPort::tables();
    QTemporaryDir m_folder;
};
