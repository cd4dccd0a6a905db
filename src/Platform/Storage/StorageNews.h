#pragma once

#include <QObject>
#include <QString>

#include <functional>

/// What the user should know of his files: one that could not be saved, or was damaged and set aside. Much of it happens
/// before there is anything to show it on.
namespace StorageNews {

/// What the user misses without this file of ours: "timers and reminders are missing".
QString loss(const QString &path);

/// From any thread.
void tell(const QString &sentence);
/// On the thread of `context`, also of what was told before. One listener at a time.
void listen(QObject *context, std::function<void(const QString &)> show);

} // namespace StorageNews
