/*
 * Tests files and builds paths for the engines, without any state. `resourceCandidates` only lists
 * places and `first` picks from such a list with a test, so callers decide what counts as found
 * and what an empty answer means.
 */
#include "Voice/Engines/SpeechFiles.h"

#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenResourceBundle.h"

#include <QDir>
#include <QUuid>

using namespace Qt::StringLiterals;

bool SpeechFiles::isProgram(const QString &path)
{
    const QFileInfo file(path);
    // Folders often have the executable bit too, so that alone would not do.
    return file.isFile() && file.isExecutable();
}

bool SpeechFiles::isUsableModel(const QString &path)
{
    // A missing file has size 0 and fails as well.
    return QFileInfo(path).size() > 1'000'000;
}

QString SpeechFiles::first(const QStringList &paths, bool (*passes)(const QString &))
{
    const auto found = std::ranges::find_if(paths, passes);
    return found == paths.end() ? QString() : *found;
}

QStringList SpeechFiles::resourceCandidates(const QString &name)
{
    const Bundle &program = Platform::current().bundle;
    QStringList candidates;
    for (const QString &root :
         {program.resourceFolder, BrillhavenResourceBundle::locate(program).value_or(Bundle()).resourceFolder}) {
        // An empty root would give "/name", at the top of the file system.
        if (!root.isEmpty())
            candidates << root + u'/' + name << root + "/Resources/"_L1 + name << root + "/scripts/"_L1 + name;
    }
    return candidates;
}

QString SpeechFiles::temporaryPath(const QString &prefix, const QString &suffix)
{
    const QString &folder = Platform::current().folders.temporary;
    // Open to the owner only. A folder that exists keeps its permissions.
    QDir().mkdir(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    // The random UUID makes the name new; the file itself is not created.
    return folder + u'/' + prefix + QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper() + suffix;
}
