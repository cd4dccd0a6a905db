#pragma once

#include "Platform/Result.h"

#include <QObject>

#include <chrono>

class LoopbackConnection;

/// Takes TCP connections from programs on this machine only, at 127.0.0.1 and ::1. The connections end with this object
/// at the latest.
class LoopbackListener : public QObject
{
    Q_OBJECT

public:
    /// Any program may call, and the process can't have more than some thousand open files.
    static constexpr qsizetype mostConnections = 256;
    std::chrono::milliseconds timeToAsk = std::chrono::seconds(10);

    /// 0 takes any free port. Answers with the port, or with the reason why there is none.
    Result<quint16, QString> listen(quint16 port);
    /// Takes no new connections. Those that are open are still served.
    void close();

    Q_SIGNAL void connected(LoopbackConnection *connection);
    /// The process has too many open files, so new connections have to wait for the moment.
    Q_SIGNAL void waiting(const QString &error);

private:
    class Server;

    void accept(int socket);
};
