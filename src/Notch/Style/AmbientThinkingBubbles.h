#pragma once

#include "Notch/Style/FrameTicker.h"
#include "Platform/Published.h"

#include <QQuickPaintedItem>

/// The idle orb, with only its five small spheres. After a rest they go on from where they stood.
class AmbientThinkingBubbles : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(bool, animated, setAnimated)

public:
    AmbientThinkingBubbles();

    void paint(QPainter *painter) override;

private:
    void advance();

    FrameTicker m_ticker;
    double m_time = FrameTicker::now();
};
