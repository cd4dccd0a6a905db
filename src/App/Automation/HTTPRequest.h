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

    /// Bytes that are no request or no text count as incomplete for ever.
    struct Incomplete
    {
        qint64 missingBytes = 1; ///< fewer than this can't complete it
    };
    static Result<HTTPRequest, Incomplete> parse(const QByteArray &bytes);
};
