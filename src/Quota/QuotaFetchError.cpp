/*
 * Words a fetch error for display: a timeout gets a prefix, an HTTP error its status and a
 * shortened body, and other kinds their bare message.
 */
#include "Quota/QuotaFetchError.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

QString QuotaFetchError::errorDescription() const
{
    if (kind == Timeout)
        return u"Timed out: "_s + message;
    if (kind != Http)
        return message;
    const QString head = u"HTTP %1"_s.arg(status);
    return message.isEmpty() ? head : head + u": "_s + Text::first(message, 120);
}
