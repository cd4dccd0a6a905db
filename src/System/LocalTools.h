#pragma once

#include "System/LocalRuntime.h"

#include <QProcessEnvironment>

/// Finds the runtimes' programs. All of this asks the disk: not for the main thread. Empty means not found.
namespace LocalTools {

inline constexpr QStringView ollamaApplication = u"com.electron.ollama";
inline constexpr QStringView lmStudioApplication = u"ai.elementlabs.lmstudio";

InstallPaths installPaths();
QString whichOnPATH(const QString &name);
QString appPath(QStringView bundleIdentifier);
bool mlxLmLooksInstalled();
QString agentSidecarScriptPath();

/// Ours, with what a terminal would add to it.
QProcessEnvironment loginEnvironment();

/// Asks every llama-server of this user on that port to end; false if there was none.
bool terminateLlamaServers(int port);

enum class EarlierServer { None, ServesModel, Ending };
/// Asks a llama-server that an earlier run of this program has started there to end, unless it serves that model.
EarlierServer endEarlierServer(int port, const QString &modelPath);

} // namespace LocalTools
