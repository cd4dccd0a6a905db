#pragma once

#include <QTcpServer>
#include <QUrl>

/// The way to a proxy whose address begins with "https://". Qt speaks to proxies only in the clear.
class EncryptedProxy : public QTcpServer
{
    Q_OBJECT

public:
    /// Of the answer that says that the proxy can't be reached. Qt may take it for the server's.
    static inline const QByteArray failureHeader = "Proxy-Unreachable";

    EncryptedProxy(const QUrl &proxy, QObject *parent);
};
