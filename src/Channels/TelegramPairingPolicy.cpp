/*
 * Makes and formats pairing codes, and works out whom a confirmation adds to the allow-list. It
 * stores nothing: callers pass in the settings and the time, and save what comes back.
 */
#include "Channels/TelegramPairingPolicy.h"

#include "Channels/ChannelAllowlists.h"
#include "Platform/Text.h"

#include <QRandomGenerator>

using namespace Qt::StringLiterals;

QString TelegramPairingPolicy::generateCode(QRandomGenerator &random)
{
    QString code;
    while (code.size() < 8)
        code += alphabet[random.bounded(int(alphabet.size()))];
    return code;
}

QString TelegramPairingPolicy::normalize(const QString &code)
{
    return code.toUpper().removeIf([](QChar character) { return !character.isLetterOrNumber(); });
}

QString TelegramPairingPolicy::displayCode(const QString &code)
{
    QString shown = normalize(code);
    // The dash needs a fifth character: "abcd" gives "ABCD", and "abcde" gives "ABCD-E".
    return shown.size() < 5 ? shown : shown.insert(4, u'-');
}

bool TelegramPairingPolicy::isNumericUserId(const QString &text)
{
    return !text.contains(u'+') && Text::toWholeNumber(text.trimmed()).has_value();
}

std::optional<QString> TelegramPairingPolicy::commitConfirmation(const QString &pendingUserId,
                                                                 const QDateTime &expiresAt, const QDateTime &now)
{
    // The last moment still counts: only a time after expiresAt is too late.
    if (!isNumericUserId(pendingUserId) || !expiresAt.isValid() || now > expiresAt)
        return std::nullopt;
    return pendingUserId.trimmed();
}

QString TelegramPairingPolicy::allowlistAdding(const QString &userId, const QString &raw)
{
    if (!isNumericUserId(userId))
        return raw;
    // Replaces the list instead of adding to it, or "*" would stay beside the new user.
    if (AllowlistTokens::split(raw).contains("*"_L1) || TelegramChannelPolicy::isPairingMode(raw))
        return userId;
    QStringList ids = AllowlistTokens::split(QString(raw).replace(u';', u' ')) << userId;
    // With "12,abc,12" and the user 34, this leaves "12,34".
    ids.removeIf(std::not_fn(isNumericUserId));
    ids.removeDuplicates();
    return ids.join(u',');
}
