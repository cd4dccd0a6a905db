#pragma once

#include "Platform/Result.h"

#include <QObject>

#include <chrono>

class LoopbackConnection;

/// Takes TCP connections from programs on this machine only, at 127.0.0.1 and ::1. They end with it at the latest.
class LoopbackListener : public QObject
{
    Q_OBJECT

public:
    /// Anybody may call, and the process has only so many descriptors.
    static constexpr qsizetype mostConnections = 256;
    std::chrono::milliseconds timeToAsk = std::chrono::seconds(10);

    /// The port that it got, which for 0 is any free one; or why it has none.
    Result<quint16, QString> listen(quint16 port);
    /// Those who are connected already are still served.
    void close();

    Q_SIGNAL void connected(LoopbackConnection *connection);
    /// It can take no connection for the moment.
    Q_SIGNAL void waiting(const QString &error);

private:
    class Server;

    void accept(int socket);
};
