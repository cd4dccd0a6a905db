/*
 * Pairs a status with a JSON body; the enumerators carry the numeric codes because bytes() writes
 * them onto the status line as they are.
 */
#pragma once

#include <QByteArray>
#include <QJsonObject>

struct HTTPResponse
{
    enum Status {
        OK = 200,
        BadRequest = 400,
        Unauthorized = 401,
        Forbidden = 403,
        NotFound = 404,
        Conflict = 409,
        PayloadTooLarge = 413,
        ServiceUnavailable = 503,
    };
    Status status;
    QByteArray body;

    static HTTPResponse of(const QJsonObject &object);
    QByteArray bytes() const;
};
