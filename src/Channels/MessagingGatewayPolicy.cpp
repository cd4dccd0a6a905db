/*
 * Names the local addresses of the gateway and the places where its script may lie, and judges
 * whether a script found there may be launched. `isSafeLaunchPath` has two ways to say yes. Within
 * the program's resource folder, owners and write permissions decide; elsewhere the script must
 * lie in an app bundle and outside the places that `isModelWritablePath` lists.
 */
#include "Channels/MessagingGatewayPolicy.h"

#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Safety/HostWorkspacePaths.h"

#include <QFile>

#include <sys/stat.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

QUrl MessagingGatewayPolicy::healthURL(int port)
{
    return QUrl(u"http://127.0.0.1:%1/health"_s.arg(port));
}

QUrl MessagingGatewayPolicy::statusURL(int port)
{
    return QUrl(u"http://127.0.0.1:%1/status"_s.arg(port));
}

QStringList MessagingGatewayPolicy::gatewayScriptCandidates(const QString &home, const QString &bundlePath,
                                                            const QStringList &extraCandidates, const QString &envRoot)
{
    QStringList candidates;
    if (!bundlePath.isEmpty())
        candidates << bundlePath + "/Contents/Resources/gateway/gateway.mjs"_L1;
    candidates << extraCandidates;
    if (const QString root = envRoot.trimmed(); !root.isEmpty())
        candidates << root + "/gateway.mjs"_L1;
    // Paths are standardized before duplicates are removed, so that two spellings of one path
    // count as one. The first occurrence stays, which keeps the rank of the candidates.
    for (QString &candidate : candidates)
        candidate = Paths::standardized(candidate, home);
    candidates.removeDuplicates();
    return candidates;
}

bool MessagingGatewayPolicy::isModelWritablePath(const QString &path, const QString &home)
{
    const QString standard = Paths::standardized(path, home);
    const QString lower = standard.toLower();
    // With the slash added, the folder "/tmp" itself matches "/tmp/", while "/tmpfiles" does not.
    return Paths::isWithin(standard, Paths::standardized(home, home))
        || Text::startsWithAny(QString(lower + u'/'), {u"/tmp/", u"/private/tmp/", u"/var/tmp/", u"/run/user/"})
        || Text::startsWithAny(lower, {u"/var/folders/", u"/private/var/folders/"})
        || Text::containsAny(lower, {u"/library/application support/brillhaven/", u"/desktop/"});
}

/// Whether no stranger can exchange the file. Whoever owns the program's folder could exchange the program itself.
static bool isGuardedLikeTheProgram(const QString &file, const QString &programFolder)
{
    struct stat program = {};
    if (stat(QFile::encodeName(programFolder), &program) != 0)
        return false;
    // Folders are checked as well, because whoever may write to a folder can exchange what is in
    // it. For "/opt/app/gateway/gateway.mjs" and the program folder "/opt/app", the file,
    // "/opt/app/gateway" and "/opt/app" are checked in turn. The file must lie within the program
    // folder, which the caller has established.
    for (QString path = file;; path = Paths::parent(path)) {
        struct stat entry = {};
        if (stat(QFile::encodeName(path), &entry) != 0)
            return false;
        const bool hasKnownOwner = entry.st_uid == program.st_uid || entry.st_uid == geteuid() || entry.st_uid == 0;
        // Many systems give each user a group of their own, and let it write.
        const bool hasKnownGroup = entry.st_gid == getegid() || entry.st_gid == 0;
        // Mode 0775 passes if the group is the process's own or group 0, and fails for any other
        // group. Write permission for everyone fails in both cases.
        if (!hasKnownOwner || (entry.st_mode & (hasKnownGroup ? S_IWOTH : S_IWOTH | S_IWGRP)))
            return false;
        if (path.size() <= programFolder.size())
            return true;
    }
}

bool MessagingGatewayPolicy::isSafeLaunchPath(const QString &path, const QString &home, const QString &resourceFolder)
{
    using HostWorkspaceTools::realPath;
    const QString standard = Paths::standardized(path, home);
    if (!standard.startsWith(u'/'))
        return false;
    // Links are resolved first, so that a link inside the program's folder is judged by where it
    // leads.
    const QString real = realPath(standard);
    // Also below the home folder: the assistant's tools ask the user before they write into the program's folder
    // (`AskBeforeWriting`).
    if (const QString own = realPath(resourceFolder); !resourceFolder.isEmpty() && Paths::isWithin(real, own))
        return isGuardedLikeTheProgram(real, own);
    // The home folder may itself be a link. If "/home/u" leads to "/data/u", a script below
    // "/data/u" is recognised as lying in it only by the last comparison.
    return real.toLower().contains(".app/contents/"_L1) && !isModelWritablePath(standard, home)
        && !isModelWritablePath(real, home) && !isModelWritablePath(real, realPath(home));
}
