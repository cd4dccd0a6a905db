#pragma once

#include "Platform/Published.h"
#include "Platform/StopScope.h"

#include <QImage>
#include <QQuickPaintedItem>

/// An image file, read in the background and stretched over the item with rounded corners.
class RoundedImage : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(QString, path, setPath)
    PUBLISHED(double, radius, setRadius)
    PUBLISHED(double, aspectRatio, setAspectRatio) ///< 0 until the file is read
    PUBLISHED(bool, isUnreadable, setIsUnreadable)

public:
    RoundedImage();

    void paint(QPainter *painter) override;

private:
    void load();

    QImage m_image;
    StopScope m_load;
};
