#pragma once

#include <QByteArray>
#include <QStringList>

namespace LoopbackPort {

/// True if it is certain that no server has this port of 127.0.0.1. Never waits, and costs far less than a request.
bool isClosed(quint16 port);

enum class Listener { Nobody, ThisUser, Stranger };

/// Who would get a connection to this port: any user of the computer may listen on a free one. The administrator, who
/// publishes the ports of containers and can read this user's files anyway, counts as this user. Not for the main
/// thread.
Listener listener(quint16 port);
/// Whether a program of another person listens on the port. A service of the system, such as a model server, belongs to
/// no person. Not for the main thread.
bool isAnotherPersons(quint16 port);
/// The kernel's tables of TCP sockets, from which these functions read. A test may name other files.
QStringList &tables();
/// `listener` for the content of such tables, and for any user.
Listener listenerIn(const QByteArray &tables, quint16 port, uint user);

} // namespace LoopbackPort
