#pragma once

#include <QSet>

#include <chrono>

/// What the kernel tells of the connections of all programs.
namespace SocketUse {

/// Those through which something was sent within that time, as the links of a process name them. Not those that send more
/// than keys and clicks, as a website's.
QSet<QString> sentWithin(std::chrono::milliseconds time);

} // namespace SocketUse
