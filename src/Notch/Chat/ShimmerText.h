#pragma once

#include "Notch/Style/FrameTicker.h"
#include "Platform/Published.h"

#include <QFont>
#include <QQuickPaintedItem>

/// Wrapping text with a highlight that sweeps across its letters.
class ShimmerText : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(QString, text, setText)
    PUBLISHED(QFont, font, setFont)

public:
    ShimmerText();

    void paint(QPainter *painter) override;

private:
    void fitText();
    void sweep();

    FrameTicker m_ticker{*this, 30, [this] { sweep(); }};
    double m_progress = 1; ///< begins at 1, where the light is beyond the text
    double m_textWidth = 0;
};
