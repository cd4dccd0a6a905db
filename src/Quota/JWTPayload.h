#pragma once

#include "Platform/Result.h"
#include "Quota/QuotaFetchError.h"

#include <QJsonObject>

namespace JWTPayload {

/// The claims of a JSON Web Token. Its signature is not checked: never trust them with more than a label or an expiry.
Result<QJsonObject, QuotaFetchError> decode(const QString &token);

} // namespace JWTPayload
