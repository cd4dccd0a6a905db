#pragma once

#include <QByteArray>
#include <QString>

/// The files that hold keys and sign-ins. Every turn asks for them, and the main thread must not wait for a disk.
namespace CredentialFiles {

/// Empty if it can't be read. Other threads read the file. The main thread gets what was read last, and has it read
/// again for the next time; it reads only a file that nobody has read yet.
QByteArray read(const QString &path);
/// After a change of the file, on the thread that made it.
QByteArray reread(const QString &path);
void forgetAll();

} // namespace CredentialFiles
