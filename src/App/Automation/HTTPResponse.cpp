/*
 * Turns a status and a JSON body into the bytes of a complete HTTP/1.1 answer that tells the
 * caller the connection will close.
 */
#include "App/Automation/HTTPResponse.h"

#include "Platform/Json.h"

static const char *reasonPhrase(HTTPResponse::Status status)
{
    switch (status) {
    case HTTPResponse::OK: return "OK";
    case HTTPResponse::BadRequest: return "Bad Request";
    case HTTPResponse::Unauthorized: return "Unauthorized";
    case HTTPResponse::Forbidden: return "Forbidden";
    case HTTPResponse::NotFound: return "Not Found";
    case HTTPResponse::Conflict: return "Conflict";
    case HTTPResponse::PayloadTooLarge: return "Payload Too Large";
    case HTTPResponse::ServiceUnavailable: return "Service Unavailable";
    }
    // Reached only by a value that no enumerator names.
    return "Error";
}

HTTPResponse HTTPResponse::of(const QJsonObject &object)
{
    // JSON has slashes only inside strings, where an escaped one means the same, so "a/b" may go
    // out as "a\/b".
    return {OK, Json::text(object).replace('/', "\\/")};
}

QByteArray HTTPResponse::bytes() const
{
    return "HTTP/1.1 " + QByteArray::number(status) + ' ' + reasonPhrase(status)
        + "\r\nContent-Type: application/json; charset=utf-8\r\nContent-Length: " + QByteArray::number(body.size())
        + "\r\nConnection: close\r\n\r\n" + body;
}
