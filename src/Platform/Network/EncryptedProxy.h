#pragma once

#include <QTcpServer>
#include <QUrl>

/// The way to a proxy whose address begins with "https://". Qt speaks to proxies only in the clear, so it speaks to
/// this server on the same machine, which passes all on with encryption.
class EncryptedProxy : public QTcpServer
{
    Q_OBJECT

public:
    /// Marks the answer that says that the proxy can't be reached. Qt may take it for the answer of the web server.
    static inline const QByteArray failureHeader = "Proxy-Unreachable";

    EncryptedProxy(const QUrl &proxy, QObject *parent);
};
