#pragma once

#include <QTcpServer>
#include <QUrl>

/// The way to a proxy whose address begins with "https://". Qt speaks to proxies only in the clear.
class EncryptedProxy : public QTcpServer
{
    Q_OBJECT

public:
    EncryptedProxy(const QUrl &proxy, QObject *parent);
};
