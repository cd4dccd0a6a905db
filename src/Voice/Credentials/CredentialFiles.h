#pragma once

#include <QByteArray>
#include <QString>

/// Reads the files that hold keys and sign-ins. Every turn needs them, and the main thread must not wait for a disk.
namespace CredentialFiles {

/// Empty if the file can't be read. On the main thread, what was read last; the file is then read anew in the
/// background, and waited for only the first time.
QByteArray read(const QString &path);
/// To be called after a change of the file, on the thread that made it.
QByteArray reread(const QString &path);
void forgetAll();

} // namespace CredentialFiles
