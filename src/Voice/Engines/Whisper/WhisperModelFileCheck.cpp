/*
 * Checks a file against the size and SHA-256 digest expected of it, and answers with a sentence
 * for the user if it fails.
 */
#include "Voice/Engines/Whisper/WhisperModelFileCheck.h"

#include <QCryptographicHash>
#include <QFile>

using namespace Qt::StringLiterals;

std::optional<QString> WhisperModelFileCheck::validate(const QString &path, qint64 expectedBytes,
                                                       const QByteArray &expectedSHA256)
{
    const QString unreadable = u"The downloaded model can't be read."_s;
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        return unreadable;
    // Comparing sizes costs next to nothing and spares hashing a file that was cut short.
    if (file.size() != expectedBytes)
        return u"The downloaded model has %1 bytes instead of %2. Try again."_s.arg(file.size()).arg(expectedBytes);

    QCryptographicHash digest(QCryptographicHash::Sha256);
    if (!digest.addData(&file))
        return unreadable;
    // `toHex` writes small letters, so the expected digest is brought to them too.
    if (digest.result().toHex() != expectedSHA256.toLower())
        return u"The downloaded model has the wrong checksum. Try again."_s;
    return std::nullopt;
}
