#pragma once

#include <QObject>
#include <QString>

#include <functional>

/// What the user should know of Brillhaven's files: one could not be saved, or was damaged and set aside. Such news
/// wait until there is a window to show them.
namespace StorageNews {

/// What the user misses without this file: "timers and reminders are missing".
QString loss(const QString &path);

/// Tells of a file that can't be read, once until `endLoss`. `sentence` says what is missing, and where the file is.
void tellLoss(const QString &path, const QString &sentence);
/// The sentence of `tellLoss`; empty if nothing is missing.
QString toldLoss(const QString &path);
/// The file could be read again.
void endLoss(const QString &path);

/// A file can't be saved yet. That is tried again and again, until `tellSaved`.
void tellUnsaved(const QString &path, const QString &sentence);
void tellSaved(const QString &path, const QString &sentence);
/// The sentence of `tellUnsaved` for some file that isn't saved yet; else empty.
QString unsaved();

/// `Mended` is for the end of a trouble that the user was told of.
enum class News { Trouble, Mended };
using Show = std::function<void(const QString &sentence, News news)>;

/// Safe from any thread.
void tell(const QString &sentence, News news = News::Trouble);
/// `show` runs on the thread of `context`, also for what was told before. There is one listener at a time.
void listen(QObject *context, Show show);

} // namespace StorageNews
