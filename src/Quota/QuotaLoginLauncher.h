#pragma once

#include "Settings/QuotaProvider.h"

#include <QCoroTask>
#include <QString>

#include <stop_token>

/// What the sign-ins of the providers' command-line tools have in common.
namespace QuotaLoginLauncher {

// Both answer with a sentence for the user. Claude's sign-in is begun by its credential store.
[[nodiscard]] QCoro::Task<QString> begin(QuotaProvider provider);
QString copyLoginHint(QuotaProvider provider);

/// False if the editor is not installed.
[[nodiscard]] QCoro::Task<bool> openCursor();

/// The path of a tool, also if only the user's login shell finds it; empty if there is none.
[[nodiscard]] QCoro::Task<QString> resolveCLI(QString name, std::stop_token stop = {});

/// True if the user chose "Connect".
[[nodiscard]] QCoro::Task<bool> confirmConnect(QString title, QString message);
[[nodiscard]] QCoro::Task<bool> confirmCodexConnect();

/// The shell line that signs in. Without a path it installs the tool first.
QString codexLoginBody(const QString &resolvedPath);
QString claudeLoginBody(const QString &resolvedPath);
QString grokLoginBody(const QString &resolvedPath);

} // namespace QuotaLoginLauncher
