#pragma once

#include <QList>

#include <future>
#include <semaphore>

/// Keeps what the user types from all programs, and passes it on when it is let go. It has a thread and a line to the X
/// server of its own, and ends by itself: while our event loop hangs, or the whole program is stopped, he has his keyboard
/// all the same.
class XTypingHold
{
public:
    XTypingHold();
    ~XTypingHold() { letGo(); }
    XTypingHold(const XTypingHold &) = delete;
    XTypingHold &operator=(const XTypingHold &) = delete;

    /// Answers with the X keys that it pressed in his place, and that he still held.
    QList<quint8> letGo();

private:
    std::counting_semaphore<> m_isOver{0};
    std::future<QList<quint8>> m_stillDown;
};
