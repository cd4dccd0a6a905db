/*
 * Builds the key by which repeated orders are recognized, from session, intent and a digest of the
 * message with its whitespace evened out.
 */
#include "Sessions/Orders/DeliveryIdempotencyPolicy.h"

#include "Platform/Expression.h"

#include <QCryptographicHash>

using namespace Qt::StringLiterals;

QString DeliveryIdempotencyPolicy::normalizeMessage(const QString &message)
{
    static const Expression spaces(uR"(\s+)");
    // "run  tests\n" and "run tests" become the same, while a difference in case still counts.
    return message.trimmed().replace(spaces, u" "_s);
}

QString DeliveryIdempotencyPolicy::messageDigest(const QString &message)
{
    const QByteArray digest = QCryptographicHash::hash(normalizeMessage(message).toUtf8(), QCryptographicHash::Sha256);
    // The first 16 of 32 bytes give 32 hex characters.
    return QString::fromLatin1(digest.first(16).toHex());
}

QString DeliveryIdempotencyPolicy::key(const QString &sessionID, const QString &message, Intent intent)
{
    const QString session = sessionID.trimmed();
    return u"%1|%2|%3"_s.arg(session.isEmpty() ? u"unresolved"_s : session, Cases::rawValue(intent),
                             messageDigest(message));
}
