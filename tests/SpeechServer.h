#pragma once

#include "Settings/ProviderAddresses.h"

#include <QRegularExpression>
#include <QWebSocket>
#include <QWebSocketServer>

/// The read-aloud service on the loopback interface, in the place of the real one for the platform in force.
/// Every text gets the same tone, and like there almost a second of silence behind it.
class SpeechServer
{
public:
    enum Manner { Answers, Stalls, SendsNoise, SendsNothing, BreaksOff };
    static constexpr qsizetype soundSize = 21600; ///< that is to be heard of it: the tone, and 0.15 s of silence

    Manner manner = Answers;
    QStringList texts; ///< as they were asked for, still escaped
    QStringList voices;

    SpeechServer()
    {
        m_server.listen(QHostAddress::LocalHost);
        ProviderAddresses::current().readAloud = QStringLiteral("http://127.0.0.1:%1").arg(m_server.serverPort());
        QObject::connect(&m_server, &QWebSocketServer::newConnection, &m_server, [this] {
            QWebSocket *socket = m_server.nextPendingConnection();
            socket->setParent(&m_server);
            QObject::connect(socket, &QWebSocket::disconnected, socket, &QObject::deleteLater);
            QObject::connect(socket, &QWebSocket::textMessageReceived, socket,
                             [this, socket](const QString &message) { answer(*socket, message); });
        });
    }

    qsizetype connections() const { return m_server.findChildren<QWebSocket *>().size(); }

private:
    void answer(QWebSocket &socket, const QString &message)
    {
        const auto asked = QRegularExpression(QStringLiteral("<voice name='([^']*)'><prosody[^>]*>([^<]*)</")).match(message);
        if (!asked.hasMatch())
            return;
        voices << asked.captured(1);
        texts << asked.captured(2);
        socket.sendTextMessage(QStringLiteral("Path:turn.start\r\n\r\n{}"));
        if (manner == Stalls)
            return;
        const QByteArray head("\0\14Path:audio\r\n", 14);
        const QByteArray sound = manner == SendsNothing ? QByteArray() : manner == SendsNoise ? QByteArray(4000, 'x') : tone() + silence();
        for (qsizetype at = 0; at < sound.size(); at += 700)
            socket.sendBinaryMessage(head + sound.mid(at, 700));
        if (manner == BreaksOff)
            return socket.close();
        socket.sendBinaryMessage(head);
        socket.sendTextMessage(QStringLiteral("Path:turn.end\r\n\r\n{}"));
    }

    /// 0.9 s of MP3.
    static QByteArray silence()
    {
        QByteArray frame = QByteArray::fromHex("fff324c4");
        frame.append(44, '\0');
        return frame.repeated(38);
    }

    /// 0.3 s of MP3.
    static QByteArray tone()
    {
        return QByteArray::fromBase64(
            "//MkxAAHiC7ZGUMAAoW5bvwHd67+jgYPg+HygIAgCGD4Pg/UCDsuf5Ddy6p9mtfr//MkxAQI4H6sAZooAPYXLHEBEgUPJDIQ5AUIBNeo"
            "u0fAFAod/MYSXwVER766yyzh//MkxAMIiE5oAd0AAZjMOg0FDBIYAIDZgaFR3e4RmsFZgiCRZovU7MZltYbV/CvS//MkxAMIGE5UAN+w"
            "QUNrkBIebjdjRCYB4OZpoMcmE+BmAsKDuRD8Yp8xKuZ2Je7i//MkxAUIaFZMAN+wQMcwgIPAijNQgqhkGevNkYOgMABmiAzN4InKLFvl"
            "yvT8gedU//MkxAYI+FZEAOeyQANCs4mCDLgpMCwSUwV9STAGCTCswiJTKZjBkrt3uud5anX6//MkxAUHiEZYANewQUAJ+MppRxgQhDGV"
            "oz0YKoHRgKl81mGpTItV/eWNNDKE44vw//MkxAkHUEpgANewQMgHMBwE8zTUGzBoAdBSliu9GabiFeJgkDhwBMchwEDGDITH//MkxA4G"
            "6EpkAEb6IcdKhjmAwcBLJn5l1ntS1u5djjRyoJA3kAAKYGABJrZhQhgx//MkxBUHcEpYAN+wQSNuSZaFCaOwRs/1SXWZmAQOASCYbG5m"
            "YqH8IiaJK4GIbzrk//MkxBoHQEZ4AVwAAXkwD5SsODAFKjLzABc4FWMTLDFDWtkrA/5kgKo13R03XAhI//MkxCAOEL6cAZtYAAHVHk+G"
            "QSicYpf7Nk2qdaEveVIh1v6xoypMQU1FMy4xMDCq//MkxAoAAANIAcAAAKqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqq");
    }

    QWebSocketServer m_server{QString(), QWebSocketServer::NonSecureMode};
};
