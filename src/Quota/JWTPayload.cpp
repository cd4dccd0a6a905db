/*
 * Reads the claims from the middle part of a token: base64url becomes plain base64, which is
 * decoded and parsed as a JSON object.
 */
#include "Quota/JWTPayload.h"

#include "Platform/Json.h"

using namespace Qt::StringLiterals;

Result<QJsonObject, QuotaFetchError> JWTPayload::decode(const QString &token)
{
    const QStringList pieces = token.split(u'.');
    if (pieces.size() < 2)
        return QuotaFetchError{QuotaFetchError::ParseFailed, u"Token is not a JWT"_s};

    QByteArray payload = pieces[1].toUtf8().replace('-', '+').replace('_', '/');
    // Tokens leave the padding out: 6 characters get two '=', and 8 get none.
    payload.append((4 - payload.size() % 4) % 4, '=');
    const auto bytes = QByteArray::fromBase64Encoding(payload, QByteArray::AbortOnBase64DecodingErrors);
    // Failed decoding becomes a null value, so one check covers both failures.
    const QJsonValue claims = bytes ? Json::parse(*bytes) : QJsonValue();
    if (!claims.isObject())
        return QuotaFetchError{QuotaFetchError::ParseFailed, u"JWT payload is not decodable"_s};
    return claims.toObject();
}
