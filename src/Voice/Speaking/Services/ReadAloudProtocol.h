#pragma once

#include "Platform/Network/Http.h"

#include <QDateTime>

/// The messages of Edge's read-aloud service. It answers only what looks like that browser.
namespace ReadAloudProtocol {

inline constexpr QStringView origin = u"chrome-extension://jdiccldimpdaibmpdkjnbmckianbfold";

/// The signature of a request, which is valid for five minutes.
QByteArray token(qint64 unixSeconds);

QUrl synthesisAddress(const QString &base, const QDateTime &now);
QUrl voiceListAddress(const QString &base);
HttpHeaders headers();

QString configMessage(const QDateTime &now);
QString ssmlMessage(const QString &text, const QString &voiceId, const QDateTime &now);

bool endsTurn(const QByteArray &textMessage);
/// The MP3 in a binary message; none if that is malformed.
std::optional<QByteArray> soundOf(const QByteArray &binaryMessage);

} // namespace ReadAloudProtocol
