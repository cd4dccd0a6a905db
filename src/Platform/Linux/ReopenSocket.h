#pragma once

#include <QLocalServer>

#include <functional>

/// Through this a second copy of the program asks the running one to show itself: the desktop can't raise the island.
class ReopenSocket
{
public:
    explicit ReopenSocket(std::function<void()> onRequest);
    void close() { m_server.close(); }

    /// False if that process doesn't answer, as it is ending or hangs.
    static bool request(int pid);

private:
    QLocalServer m_server;
};
