#include "Desktop/Workspace/ShownKeys.h"

#include "Platform/Storage/Paths.h"

#include <QFileInfo>

#include <mutex>

using namespace Qt::StringLiterals;

static std::mutex guard;
static QHash<QString, SecretText::Blanks> keys; ///< by project

/// The repository that holds a file, or else its folder.
static QString projectOf(const QString &file)
{
    for (QString folder = Paths::parent(file); folder.size() > 1; folder = Paths::parent(folder)) {
        if (QFileInfo::exists(folder + "/.git"_L1))
            return folder;
    }
    return Paths::parent(file);
}

void ShownKeys::note(const QString &file, const QString &text)
{
    const SecretText::Blanks shown = SecretText::blanksOf(text);
    if (shown.isEmpty())
        return;
    const QString project = projectOf(file);
    const std::scoped_lock lock(guard);
    keys[project].insert(shown);
}

SecretText::Blanks ShownKeys::forFile(const QString &file)
{
    const QString project = projectOf(file);
    const std::scoped_lock lock(guard);
    return keys.value(project);
}
