#pragma once

#include <QByteArray>
#include <QStringList>

namespace LoopbackPort {

/// True if it is certain that no server has this port of 127.0.0.1. Never waits, and costs far less than a request.
bool isClosed(quint16 port);

enum class Listener { Nobody, ThisUser, Stranger };

/// Who would get a connection to this port: any user may take one that is free. The administrator, who publishes the
/// ports of containers and can read our files anyway, counts as this user. Not for the main thread.
Listener listener(quint16 port);
/// Whether another person's program has the port. A service of the system, such as a model server, is nobody's. Not for
/// the main thread.
bool isAnotherPersons(quint16 port);
/// The files of the kernel that tell it. A test may name its own.
QStringList &tables();
/// The same from the kernel's tables of TCP sockets.
Listener listenerIn(const QByteArray &tables, quint16 port, uint user);

} // namespace LoopbackPort
