#pragma once

#include <QObject>
#include <QString>

#include <functional>

/// What the user should know of his files: one that could not be saved, or was damaged and set aside. Much of it happens
/// before there is anything to show it on.
namespace StorageNews {

/// What the user misses without this file of ours: "timers and reminders are missing".
QString loss(const QString &path);

/// Once, until it has ended. `sentence` says what is missing, and where the file is.
void tellLoss(const QString &path, const QString &sentence);
/// Empty if nothing is missing.
QString toldLoss(const QString &path);
/// The file could be read again.
void endLoss(const QString &path);

/// A file can't be saved, which is tried again and again; and it could be at last.
void tellUnsaved(const QString &path, const QString &sentence);
void tellSaved(const QString &path, const QString &sentence);
/// What was told of one that isn't saved yet; else empty.
QString unsaved();

/// `Mended` is for the end of a trouble that he was told of.
enum class News { Trouble, Mended };
using Show = std::function<void(const QString &sentence, News news)>;

/// From any thread.
void tell(const QString &sentence, News news = News::Trouble);
/// On the thread of `context`, also of what was told before. One listener at a time.
void listen(QObject *context, Show show);

} // namespace StorageNews
