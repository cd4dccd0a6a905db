#pragma once

#include <QString>

/// Why a provider's usage could not be read.
struct QuotaFetchError
{
    enum Kind { NotLoggedIn, BinaryNotFound, Http, Network, ParseFailed, Timeout, MethodUnavailable };
    Kind kind;
    QString message; ///< of `Http`: the body of the answer
    int status = 0; ///< of `Http`

    bool operator==(const QuotaFetchError &) const = default;

    QString errorDescription() const;
};
