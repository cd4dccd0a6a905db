#pragma once

#include <QTcpSocket>

namespace SocketPipe {

/// What one gets, the other sends, until either ends.
void join(QTcpSocket &one, QTcpSocket &other);

} // namespace SocketPipe
