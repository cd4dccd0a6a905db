#pragma once

#include <QByteArray>

namespace LoopbackPort {

/// True if it is certain that no server has this port of 127.0.0.1. Never waits, and costs far less than a request.
bool isClosed(quint16 port);

enum class Listener { Nobody, ThisUser, Stranger };

/// Who would get a connection to this port: any user may take one that is free. The administrator, who publishes the
/// ports of containers and can read our files anyway, counts as this user. Not for the main thread.
Listener listener(quint16 port);
/// The same from the kernel's tables of TCP sockets.
Listener listenerIn(const QByteArray &tables, quint16 port, uint user);

} // namespace LoopbackPort
