#pragma once

#include "Voice/Engines/Parakeet/ParakeetModel.h"

#include <QStringList>

/// Where the pieces of the Parakeet engine lie on disk.
namespace ParakeetRuntime {

QString engineFolder();
QString python();
QString modelDir(ParakeetModel model);

// The rest looks at the disk: not for the main thread.
bool isRuntimeInstalled();
bool isModelReady(ParakeetModel model);
/// The model that was installed last; `wanted` if there is none.
ParakeetModel usableModel(ParakeetModel wanted);
bool holdsModel(const QString &folder);

/// The first place that has the script, else the last one where it was looked for.
QString workerScript();
/// Leaves a copy of the script in the engine's folder, unless there is one.
void ensureWorkerInstalled();

} // namespace ParakeetRuntime
