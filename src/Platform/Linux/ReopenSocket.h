#pragma once

#include <QLocalServer>

#include <functional>

/// By this a copy of the program asks another to show itself: the desktop can't raise the island.
class ReopenSocket
{
public:
    explicit ReopenSocket(std::function<void()> onRequest);

    /// False if that process does not listen.
    static bool request(int pid);

private:
    QLocalServer m_server;
};
