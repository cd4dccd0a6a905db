#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

#include <optional>

/// A picture as every provider takes it.
struct BrainImage
{
    QByteArray mediaType;
    QByteArray base64;

    QString dataURL() const { return QString::fromLatin1("data:" + mediaType + ";base64," + base64); }

    bool operator==(const BrainImage &) const = default;

    /// Larger ones are scaled down. None if the file is no picture that we can read. Not for the main thread.
    static std::optional<BrainImage> load(const QString &path);
};
