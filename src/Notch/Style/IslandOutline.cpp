/*
 * Draws the filled outline and its rim into an image, and repaints when either colour changes.
 */
#include "Notch/Style/IslandOutline.h"

#include <QPainter>

IslandOutline::IslandOutline()
{
    connect(this, &IslandOutline::colorChanged, this, &IslandOutline::repaint);
    connect(this, &IslandOutline::rimColorChanged, this, &IslandOutline::repaint);
}

QImage IslandOutline::picture(const Sample &sample)
{
    // The image is measured in device pixels, so a width of 100 at ratio 2 gives 200, while the
    // drawing below still uses the item's units.
    QImage image(sample.size() * sample.pixelRatio, QImage::Format_ARGB32_Premultiplied);
    image.setDevicePixelRatio(sample.pixelRatio);
    image.fill(Qt::transparent);

    const QPainterPath outline = sample.shape.path(sample.frame);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillPath(outline, color());
    // The rim is centred on the edge, and SourceAtop paints only over the body, so just its inner
    // half shows, 0.35 of 0.7.
    painter.setCompositionMode(QPainter::CompositionMode_SourceAtop);
    QPainterPathStroker rim;
    rim.setWidth(0.7);
    painter.fillPath(rim.createStroke(outline), rimColor());
    return image;
}

#include "moc_IslandOutline.cpp"
