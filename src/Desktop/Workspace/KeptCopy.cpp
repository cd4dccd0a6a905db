#include "Desktop/Workspace/KeptCopy.h"

#include "Platform/Storage/Paths.h"
#include "Safety/GuardedGit.h"

#include <QFile>
#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// Committed, and unchanged since.
static bool isInGit(const QString &path)
{
    const auto git = GuardedGit::in(Paths::parent(path));
    if (!git)
        return false;
    ChildProcess::Command status =
        git->command({u"status"_s, u"--porcelain"_s, u"--ignored"_s, u"--"_s, Paths::lastComponent(path)});
    status.limit = 2s;
    const auto answer = ChildProcess::runBlocking(status);
    return answer && answer->exitCode == 0 && answer->output.isEmpty();
}

/// None of a file that is too large to compare.
static std::optional<QByteArray> contentOf(const QString &path)
{
    QFile file(path);
    constexpr qint64 largest = 32 << 20;
    return file.open(QIODevice::ReadOnly) && file.size() <= largest ? std::optional(file.readAll()) : std::nullopt;
}

std::optional<QString> KeptCopy::make(const QString &path, const QByteArray &newContent)
{
    const QFileInfo old(path);
    if (!old.isFile() || old.size() == 0)
        return QString();
    const auto content = contentOf(path);
    if (content == newContent || isInGit(path))
        return QString();

    const QString ending = old.suffix().isEmpty() ? QString() : u'.' + old.suffix();
    const QString name = old.path() + u'/' + old.completeBaseName();
    for (int number = 1; number < 1000; ++number) {
        const QString copy = name + (number == 1 ? u" (old)"_s : u" (old %1)"_s.arg(number)) + ending;
        if (QFile::copy(path, copy) || (content && contentOf(copy) == content))
            return copy;
        if (!QFileInfo::exists(copy))
            break;
    }
    return std::nullopt;
}
