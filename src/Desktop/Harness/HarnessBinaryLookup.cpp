#include "Desktop/Harness/HarnessBinaryLookup.h"

#include <QFileInfo>
#include <QStandardPaths>

QString HarnessBinaryLookup::firstExecutable(const QStringList &candidates)
{
    for (const QString &path : candidates) {
        if (const QFileInfo file(path); file.isFile() && file.isExecutable())
            return path;
    }
    return {};
}

QString HarnessBinaryLookup::which(const QString &name, const QStringList &candidates)
{
    const QString fixed = firstExecutable(candidates);
    return fixed.isEmpty() ? QStandardPaths::findExecutable(name) : fixed;
}
