#pragma once

#include "Platform/Result.h"

#include <QHash>
#include <QString>

struct HTTPRequest
{
    QString method;
    QString path; ///< without the query
    QHash<QString, QString> headers; ///< names in lower case
    QByteArray body; ///< whatever has come, also beyond the declared length

    static constexpr QByteArrayView endOfHead = "\r\n\r\n";

    /// Also what is no request, or no text: that never becomes complete.
    struct Incomplete
    {
        qint64 missingBytes = 1; ///< at least
    };
    static Result<HTTPRequest, Incomplete> parse(const QByteArray &bytes);
};
