#pragma once

#include <QTcpSocket>

namespace SocketPipe {

/// Passes all data from each socket to the other, until either ends.
void join(QTcpSocket &one, QTcpSocket &other);

} // namespace SocketPipe
