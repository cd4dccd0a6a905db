#pragma once

#include "Platform/Facilities/Windows.h"

#include <QThread>

#include <functional>
#include <memory>

/// Keeps the keys where the user writes while other windows come to the front. A stroke that would reach such a window
/// waits in the server until it is sent back, so none is lost, however late that happens. It has a thread and a line to
/// the server of its own, since a program that hangs must not hold anybody's keyboard.
class XKeyGuard
{
public:
    /// Called in that thread with the window that had the keys for a moment, and the active one before it.
    using Returned = std::function<void(WindowId taker, WindowId former)>;

    XKeyGuard(Windows::KeysStay stay, Returned returned);
    ~XKeyGuard();
    Q_DISABLE_COPY_MOVE(XKeyGuard)

private:
    std::unique_ptr<QThread> m_thread;
};
