#pragma once

#include <QString>

/// Where the default engine lies on disk.
namespace ViriduRuntime {

QString root();
QString python();
QString installLog();

// These two look at the disk: not for the main thread.
/// Whether the installation is complete.
bool isAvailable();
/// The path of a script that comes with the program, whether or not it is there.
QString resource(const QString &name);

} // namespace ViriduRuntime
