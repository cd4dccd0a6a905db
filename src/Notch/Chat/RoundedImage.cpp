/*
 * Reads an image in the background whenever the path changes, then publishes its ratio and whether
 * it was unreadable, and repaints with the image as a brush. Each load takes its own stop token,
 * and a result whose token has been stopped is dropped.
 */
#include "Notch/Chat/RoundedImage.h"

#include "Platform/Background.h"

#include <QFileInfo>
#include <QImageReader>
#include <QPainter>

/// Enough for a sharp preview on a dense screen, without keeping a whole screenshot in memory.
constexpr QSize largestKeptSize(1600, 512);

static QImage readPreview(const QString &path)
{
    if (!QFileInfo(path).isFile())
        return {};
    QImageReader reader(path);
    reader.setAutoTransform(true);
    const QImage image = reader.read();
    // boundedTo takes the smaller of each side, so equality means that the image fits: 800x400
    // stays as it is, 3200x1024 becomes 1600x512. A null image leaves here too.
    if (image.size().boundedTo(largestKeptSize) == image.size())
        return image;
    return image.scaled(largestKeptSize, Qt::KeepAspectRatio, Qt::SmoothTransformation);
}

RoundedImage::RoundedImage()
{
    setAntialiasing(true);
    connect(this, &RoundedImage::pathChanged, this, &RoundedImage::load);
}

void RoundedImage::load()
{
    const auto read = [path = path()] { return readPreview(path); };
    Background::run(this, read, [this, stop = m_load.renew()](const QImage &image) {
        if (stop.stop_requested())
            return;
        m_image = image;
        setAspectRatio(image.isNull() ? 0 : double(image.width()) / image.height());
        setIsUnreadable(image.isNull());
        update();
    });
}

void RoundedImage::paint(QPainter *painter)
{
    // Device pixels, so the image is scaled to the real resolution. An item 100 wide on a screen
    // with a factor of 2 gives 200 pixels, and the brush is then scaled by 0.5.
    const QSize pixels = painter->deviceTransform().mapRect(boundingRect()).size().toSize();
    if (m_image.isNull() || pixels.isEmpty())
        return;
    QBrush brush(m_image.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    brush.setTransform(QTransform::fromScale(width() / pixels.width(), height() / pixels.height()));
    painter->setPen(Qt::NoPen);
    painter->setBrush(brush);
    painter->drawRoundedRect(boundingRect(), radius(), radius());
}

#include "moc_RoundedImage.cpp"
