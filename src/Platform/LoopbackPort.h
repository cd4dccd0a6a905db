#pragma once

#include <QtGlobal>

namespace LoopbackPort {

/// True if it is certain that no server has this port of 127.0.0.1. Never waits, and costs far less than a request.
bool isClosed(quint16 port);

} // namespace LoopbackPort
