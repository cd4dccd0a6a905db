#include "Channels/MessagingGatewayPolicy.h"

#include "Platform/Paths.h"
#include "Platform/Text.h"
#include "Safety/HostWorkspacePaths.h"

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
    for (QString &candidate : candidates)
        candidate = Paths::standardized(candidate, home);
    candidates.removeDuplicates();
    return candidates;
}

bool MessagingGatewayPolicy::isModelWritablePath(const QString &path, const QString &home)
{
    const QString standard = Paths::standardized(path, home);
    const QString lower = standard.toLower();
    return Paths::isWithin(standard, Paths::standardized(home, home))
        || Text::startsWithAny(QString(lower + u'/'), {u"/tmp/", u"/private/tmp/", u"/var/tmp/", u"/run/user/"})
        || Text::startsWithAny(lower, {u"/var/folders/", u"/private/var/folders/"})
        || Text::containsAny(lower, {u"/library/application support/brillhaven/", u"/desktop/"});
}

bool MessagingGatewayPolicy::isSafeLaunchPath(const QString &path, const QString &home, const QString &resourceFolder)
{
    using HostWorkspaceTools::realPath;
    const QString standard = Paths::standardized(path, home);
    if (!standard.startsWith(u'/'))
        return false;
    const QString real = realPath(standard);
    if (isModelWritablePath(standard, home) || isModelWritablePath(real, home)
        || isModelWritablePath(real, realPath(home)))
        return false;
    return real.toLower().contains(".app/contents/"_L1) || Paths::isWithin(real, realPath(resourceFolder));
}
