#pragma once

#include "App/Copies/ExtraCopyReport.h"

#include <QStringList>

#include <functional>

/// Which of the copies that were found are extra. The running one and the preferred one never are.
namespace ExtraBrillhavenPolicy {

using FileExists = std::function<bool(const QString &path)>;

ExtraCopyReport report(const QString &selfPath, const QStringList &onDiskPaths, const QStringList &runningPaths,
                       const QString &home, const FileExists &fileExists);

} // namespace ExtraBrillhavenPolicy
