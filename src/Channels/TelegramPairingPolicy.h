#pragma once

#include <QDateTime>

#include <optional>

class QRandomGenerator;

/// The one-time code by which a Telegram user gets onto the allow-list.
namespace TelegramPairingPolicy {

constexpr QStringView alphabet = u"ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
constexpr std::chrono::seconds lifetime(300);

QString generateCode(QRandomGenerator &random);
QString normalize(const QString &code);
/// "ABCD-EFGH"
QString displayCode(const QString &code);
bool isNumericUserId(const QString &text);
/// The user who may be added now.
std::optional<QString> commitConfirmation(const QString &pendingUserId, const QDateTime &expiresAt,
                                          const QDateTime &now);
QString allowlistAdding(const QString &userId, const QString &raw);

} // namespace TelegramPairingPolicy
