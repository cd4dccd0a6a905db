#pragma once

#include <QStringList>
#include <QUrl>

/// Where the messaging gateway answers, and where its script may be started from.
namespace MessagingGatewayPolicy {

constexpr QStringView automationURL = u"http://127.0.0.1:19877";

QUrl healthURL(int port);
QUrl statusURL(int port);

/// The best first. `envRoot` is the value of BRILLHAVEN_GATEWAY_ROOT.
QStringList gatewayScriptCandidates(const QString &home, const QString &bundlePath, const QStringList &extraCandidates,
                                    const QString &envRoot);

/// Whether the assistant's own tools could have written there.
bool isModelWritablePath(const QString &path, const QString &home);
/// Only what came with the program, wherever that lies, and no stranger can write. Follows links on the disk.
bool isSafeLaunchPath(const QString &path, const QString &home, const QString &resourceFolder);

} // namespace MessagingGatewayPolicy
