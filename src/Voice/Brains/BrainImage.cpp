#include "Voice/Brains/BrainImage.h"

#include <QBuffer>
#include <QFileInfo>
#include <QImageReader>

// Beyond this, the services scale a picture down themselves, and the time to send it is lost.
constexpr int longestEdge = 1568;
constexpr qsizetype mostBytes = 3'000'000;

static QByteArray encoded(const QImage &picture, const char *format, int quality = -1)
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    picture.save(&buffer, format, quality);
    return buffer.data();
}

std::optional<BrainImage> BrainImage::load(const QString &path)
{
    if (!QFileInfo(path).isFile()) // opening a named pipe would wait for ever
        return std::nullopt;
    QImageReader reader(path);
    reader.setAutoTransform(true);
    const QImage whole = reader.read();
    if (whole.isNull())
        return std::nullopt;
    const QImage picture = std::max(whole.width(), whole.height()) <= longestEdge
        ? whole
        : whole.scaled(longestEdge, longestEdge, Qt::KeepAspectRatio, Qt::SmoothTransformation);

    const QByteArray png = encoded(picture, "PNG"); // keeps the text of a screenshot sharp
    if (!png.isEmpty() && png.size() <= mostBytes)
        return BrainImage{"image/png", png.toBase64()};
    return BrainImage{"image/jpeg", encoded(picture.convertToFormat(QImage::Format_RGB32), "JPEG", 88).toBase64()};
}
