#pragma once

#include <QMap>
#include <QString>

/// One line of JSON for each thing that was done on the desktop. Safe from any thread; nobody waits for it.
namespace DesktopAuditLog {

void append(const QString &event, const QMap<QString, QString> &detail);

} // namespace DesktopAuditLog
