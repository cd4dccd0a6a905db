/*
 * Decides by a request's headers whether it may be served: one check looks at Host and Origin, the
 * other at the bearer token. Both rely on header names in lower case, as HTTPRequest stores them.
 */
#include "App/Automation/AutomationAccessPolicy.h"

#include "Platform/Text.h"

#include <QCryptographicHash>

using namespace Qt::StringLiterals;

/// Takes equally long for every guess, so that its time doesn't tell how much of one is right.
static bool constantTimeEqual(const QByteArray &one, const QByteArray &other)
{
    // Both hashes have 32 bytes, so the loop can walk them together whatever the lengths of the
    // inputs.
    const QByteArray left = QCryptographicHash::hash(one, QCryptographicHash::Sha256);
    const QByteArray right = QCryptographicHash::hash(other, QCryptographicHash::Sha256);
    int difference = one.size() != other.size();
    for (qsizetype at = 0; at < left.size(); ++at)
        difference |= left[at] ^ right[at];
    return difference == 0;
}

bool AutomationAccessPolicy::isTrustedLoopback(const HTTPRequest &request, quint16 port)
{
    const QString host = request.headers.value(u"host"_s).trimmed().toLower();
    // The host must name the port: with 19877, "localhost:19877" leaves "localhost" and passes,
    // while plain "localhost" fails.
    const QString ending = u':' + QString::number(port);
    return !request.headers.contains(u"origin"_s) && host.endsWith(ending)
        && Text::isAmong(host.chopped(ending.size()), {u"127.0.0.1", u"localhost", u"[::1]"});
}

bool AutomationAccessPolicy::isAuthorized(const HTTPRequest &request, const QString &token)
{
    const QString value = request.headers.value(u"authorization"_s);
    // The scheme may be in any case, but what follows the one space or tab must equal the token
    // exactly.
    for (const QLatin1StringView scheme : {"Bearer "_L1, "Bearer\t"_L1}) {
        if (value.startsWith(scheme, Qt::CaseInsensitive))
            return !token.isEmpty() && constantTimeEqual(value.sliced(scheme.size()).toUtf8(), token.toUtf8());
    }
    return false;
}
