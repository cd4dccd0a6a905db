#pragma once

#include "Platform/Result.h"

#include <QStringList>

#include <optional>

/// The words of a command as a shell would hand them to its program.
namespace HostWords {

struct Word
{
    QString text;
    bool isPattern = false; ///< a wildcard stands in it outside quotation marks
};

/// Fails with the reason for a line that only a shell understands. A leading "~" becomes the home folder, also in
/// quotation marks: nobody means a file of that name.
Result<QList<Word>, QString> of(const QString &line);
QStringList texts(const QList<Word> &words);

/// "*.txt" becomes the files that it fits, but for secret ones; if it fits none, it stays. None if they are too many.
/// Without a folder only whole paths are looked up. Reads folders.
std::optional<QStringList> withFiles(const QList<Word> &words, const QString &folder);

} // namespace HostWords
