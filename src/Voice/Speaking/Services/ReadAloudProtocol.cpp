#include "Voice/Speaking/Services/ReadAloudProtocol.h"

#include "Platform/Expression.h"

#include <QCryptographicHash>
#include <QLocale>
#include <QUuid>
#include <QtEndian>

#include <bit>

using namespace Qt::StringLiterals;

/// No secret: it is the same in every copy of the browser.
static constexpr auto clientToken = "6A5AA1D4EAFF4E9FB37E23D68491D6F4"_L1;

static QString randomId()
{
    return QUuid::createUuid().toString(QUuid::Id128);
}

static QString timestamp(const QDateTime &now)
{
    return QLocale::c().toString(now.toUTC(), u"ddd MMM dd yyyy HH:mm:ss")
        + " GMT+0000 (Coordinated Universal Time)"_L1;
}

static QString escaped(QString text)
{
    static const Expression control(uR"([\p{Cc}\x{FFFE}\x{FFFF}])");
    return text.replace(control, u" "_s).toHtmlEscaped().replace(u'\'', "&apos;"_L1);
}

QByteArray ReadAloudProtocol::token(qint64 unixSeconds)
{
    const qint64 seconds = unixSeconds + 11'644'473'600; // from 1970 to 1601, where Windows begins to count
    QByteArray text = "Copyright (C) Microsoft Corporation. All rights reserved."
        + QByteArray::number((seconds - seconds % 300) * 10'000'000) + clientToken.data();
    const QByteArray digest = QCryptographicHash::hash(text, QCryptographicHash::Sha256);
    text.append(-text.size() & 7, '\0');

    // One row for even words, one for odd ones. All arithmetic wraps at 32 bits.
    static constexpr quint32 factors[2][7] = {
        {0xEF0569FB, 0x76F50F34, 0xC3EFEA97, 0xCF98B111, 0x87085B9F, 0x12CEB96D, 0x257E1D83},
        {0xC31713DB, 0x1881CE3C, 0x35BD1EC9, 0xA27416F5, 0xD38396FF, 0x7C932B89, 0xBFA49F69}};
    const auto turn = [](quint32 value) { return std::rotl(value, 16); };
    quint32 mixed = 0, mixedSum = 0, chained = 0, chainedSum = 0;
    for (qsizetype at = 0; at < text.size(); at += 4) {
        const quint32 *factor = factors[at / 4 % 2];
        const auto word = qFromLittleEndian<quint32>(text.constData() + at);
        const quint32 key = qFromLittleEndian<quint32>(digest.constData() + at % 8) | 1;
        const quint32 half = turn(turn(word) * factor[0] + word * key) * factor[1];
        mixed = turn(half) * factor[2] + half;
        mixedSum += mixed;
        chained = (chained + word) * key;
        for (int i = 3; i < 7; ++i)
            chained = turn(chained) * factor[i];
        chainedSum += chained;
    }
    QByteArray check(8, '\0');
    qToLittleEndian(mixed ^ chained, check.data());
    qToLittleEndian(mixedSum ^ chainedSum, check.data() + 4);
    return QByteArray(check.toHex() + '-' + digest.toHex()).toUpper();
}

QUrl ReadAloudProtocol::synthesisAddress(const QString &base, const QDateTime &now)
{
    return QUrl(
        u"%1/edge/v1?TrustedClientToken=%2&ConnectionId=%3&Sec-MS-GEC=%4&Sec-MS-GEC-Version=2-143.0.3650.75"_s.arg(
            base, clientToken, randomId(), QString::fromLatin1(token(now.toSecsSinceEpoch()))));
}

QUrl ReadAloudProtocol::voiceListAddress(const QString &base)
{
    return QUrl(u"%1/voices/list?trustedclienttoken=%2"_s.arg(base, clientToken));
}

HttpHeaders ReadAloudProtocol::headers()
{
    return {{"User-Agent",
             "Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/143.0.0.0 "
             "Safari/537.36 Edg/143.0.0.0"},
            {"Cookie", "muid=" + randomId().toUpper().toLatin1() + ';'},
            {"Pragma", "no-cache"},
            {"Cache-Control", "no-cache"},
            {"Accept-Language", "en-US,en;q=0.9"}};
}

QString ReadAloudProtocol::configMessage(const QDateTime &now)
{
    return u"X-Timestamp:%1\r\nContent-Type:application/json; charset=utf-8\r\nPath:speech.config\r\n\r\n"
           R"({"context":{"synthesis":{"audio":{"metadataoptions":{"sentenceBoundaryEnabled":"true",)"
           R"("wordBoundaryEnabled":"false"},"outputFormat":"audio-24khz-48kbitrate-mono-mp3"}}}})"_s.arg(
               timestamp(now));
}

QString ReadAloudProtocol::ssmlMessage(const QString &text, const QString &voiceId, const QDateTime &now)
{
    // The browser adds a wrong "Z" to the time, which the service expects.
    return u"X-RequestId:%1\r\nContent-Type:application/ssml+xml\r\nX-Timestamp:%2Z\r\nPath:ssml\r\n\r\n"
           "<speak version='1.0' xmlns='http://www.w3.org/2001/10/synthesis' xml:lang='en-US'><voice name='%3'>"
           "<prosody pitch='+0Hz' rate='+0%' volume='+0%'>%4</prosody></voice></speak>"_s.arg(
               randomId(), timestamp(now), escaped(voiceId), escaped(text));
}

bool ReadAloudProtocol::endsTurn(const QByteArray &textMessage)
{
    return textMessage.left(textMessage.indexOf("\r\n\r\n")).contains("Path:turn.end");
}

std::optional<QByteArray> ReadAloudProtocol::soundOf(const QByteArray &binaryMessage)
{
    if (binaryMessage.size() < 2)
        return std::nullopt;
    const qsizetype start = 2 + qFromBigEndian<quint16>(binaryMessage.constData());
    if (start > binaryMessage.size() || !binaryMessage.first(start).contains("Path:audio"))
        return std::nullopt;
    return binaryMessage.sliced(start);
}
