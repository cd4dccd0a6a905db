#pragma once

#include <QString>

/// Sessions as they are spoken of.
namespace SessionVoiceControl {

/// "Desktop-seed-list-3fa9c2d1 · main" becomes "seed-list".
QString friendlyProject(const QString &projectName);

} // namespace SessionVoiceControl
