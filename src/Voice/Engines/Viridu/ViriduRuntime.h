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
/// Reads all of the model, which takes a moment.
bool isModelIntact();
/// Makes the engine count as not installed until its set-up has run again, which replaces only what is damaged.
void forgetInstallation();
/// The path of a script that comes with the program, whether or not it is there.
QString resource(const QString &name);

} // namespace ViriduRuntime
