#include "Platform/Linux/SystemPlaces.h"

#include "Platform/BrillhavenIdentity.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <sys/stat.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

/// On disk, unlike the runtime folder, which lies in memory: speech models are downloaded through here.
static QString temporaryFolder()
{
    const QString usual = QDir::tempPath() + u"/brillhaven-%1"_s.arg(getuid());
    const QByteArray name = QFile::encodeName(usual);
    mkdir(name.constData(), 0700);
    struct stat found{};
    if (lstat(name.constData(), &found) == 0 && S_ISDIR(found.st_mode) && found.st_uid == getuid()
        && (found.st_mode & 0077) == 0)
        return usual;
    QTemporaryDir other(usual + u"-XXXXXX"_s); // somebody else took the name
    other.setAutoRemove(false);
    return other.path();
}

Folders SystemPlaces::folders()
{
    return {.home = QDir::homePath(),
            .settings = QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + u"/Brillhaven"_s,
            .data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation),
            .logs = QDir::homePath() + u"/Library/Logs/Brillhaven"_s, // as messages to the user name it
            .temporary = temporaryFolder()};
}

const char *BrillhavenIdentity::version()
{
    return BRILLHAVEN_VERSION;
}

Bundle SystemPlaces::bundle()
{
    return {.identifier = BrillhavenIdentity::bundleID,
            .version = QStringLiteral(BRILLHAVEN_VERSION),
            // One path for all copies, wherever they lie. Files that come with the app are looked for below it too.
            .path = u"/Applications/Brillhaven.app"_s,
            .executable = QCoreApplication::applicationFilePath(),
            .resourceFolder = QCoreApplication::applicationDirPath()};
}
