#pragma once

#include <QLocalServer>

#include <functional>

/// By this a copy of the program asks another to show itself: the desktop can't raise the island.
class ReopenSocket
{
public:
    explicit ReopenSocket(std::function<void()> onRequest);
    void close() { m_server.close(); }

    /// False if that process doesn't answer: it ends just now, or hangs.
    static bool request(int pid);

private:
    QLocalServer m_server;
};
