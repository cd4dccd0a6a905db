#include "Desktop/Workspace/KeptCopy.h"

#include "Platform/Storage/Paths.h"
#include "Safety/GuardedGit.h"

#include <QFile>
#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// Committed, and unchanged since. The status is silent about files too that the user has told Git to overlook.
static bool isInGit(const QString &path)
{
    const auto git = GuardedGit::in(Paths::parent(path));
    const auto answer = [&git, &path](const QStringList &words) {
        ChildProcess::Command command = git->command(words + QStringList{u"--"_s, Paths::lastComponent(path)});
        command.limit = 2s;
        const auto said = ChildProcess::runBlocking(command);
        return said && said->exitCode == 0 ? std::optional(said->output) : std::nullopt;
    };
    return git && answer({u"ls-files"_s, u"-v"_s}).value_or(QByteArray()).startsWith("H ")
        && answer({u"status"_s, u"--porcelain"_s, u"--ignored"_s}) == QByteArray();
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
    if (!old.isFile() || old.size() == 0 || contentOf(path) == newContent || isInGit(path))
        return QString();

    const QString ending = old.suffix().isEmpty() ? QString() : u'.' + old.suffix();
    const QString name = old.path() + u'/' + old.completeBaseName();
    for (int number = 1; number < 1000; ++number) {
        const QString copy = name + (number == 1 ? u" (old)"_s : u" (old %1)"_s.arg(number)) + ending;
        if (QFile::copy(path, copy)) {
            if (QFileInfo(copy).size() == old.size())
                return copy;
            QFile::remove(copy); // a full disk took only a part
            break;
        }
        if (!QFileInfo::exists(copy))
            break;
    }
    return std::nullopt;
}

QString KeptCopy::putAway(const QString &copy)
{
    QString place;
    return QFile::moveToTrash(copy, &place) ? place : copy;
}
