#pragma once

#include "System/LocalRuntime.h"

#include <QProcessEnvironment>

/// Finds the runtimes' programs. Empty means not found. All of this looks at the disk: not for the main thread.
namespace LocalTools {

inline constexpr QStringView ollamaApplication = u"com.electron.ollama";
inline constexpr QStringView lmStudioApplication = u"ai.elementlabs.lmstudio";

InstallPaths installPaths();
QString whichOnPATH(const QString &name);
QString appPath(QStringView bundleIdentifier);
bool mlxLmLooksInstalled();
QString agentSidecarScriptPath();

/// Brillhaven's environment, with what a terminal would add to it.
QProcessEnvironment loginEnvironment();

/// Asks every llama-server of this user on that port to end; false if there was none.
bool terminateLlamaServers(int port);

enum class EarlierServer { None, ServesModel, Ending };
/// Asks a llama-server to end that an earlier run of Brillhaven has started on this port, unless it serves this model.
EarlierServer endEarlierServer(int port, const QString &modelPath);

} // namespace LocalTools
