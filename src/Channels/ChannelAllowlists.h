#pragma once

#include <QSet>
#include <QStringList>

// The lists of senders that the user types into the settings. A "*" in one means nobody.

namespace AllowlistTokens {

/// At commas and white space, but not at semicolons: handles contain them.
QStringList split(const QString &raw);

} // namespace AllowlistTokens

namespace TelegramChannelPolicy {

QSet<qint64> parseAllowlist(const QString &raw);
bool isChatAllowed(qint64 chatId, const QSet<qint64> &allowlist);
/// Nobody is listed yet, or only the word "pair".
bool isPairingMode(const QString &raw);

} // namespace TelegramChannelPolicy

namespace ImessageChannelPolicy {

struct HandleClass
{
    enum Kind { Direct, SmsOrRcs, Group, Empty };
    Kind kind = Empty;
    QString handle = {}; ///< of a direct one, in the form that is compared

    bool operator==(const HandleClass &) const = default;
};

HandleClass classifyHandle(const QString &raw);
/// The direct handles.
QSet<QString> parseAllowlist(const QString &raw);
bool serviceIsIMessage(const QString &service);
bool isDirectChat(const QString &chatKind);

} // namespace ImessageChannelPolicy
