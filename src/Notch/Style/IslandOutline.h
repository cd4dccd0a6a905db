#pragma once

#include "Notch/Style/OutlineItem.h"

#include <QColor>

/// The island's body: its outline, filled, with a fine rim inside the edge.
class IslandOutline : public OutlineItem
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(QColor, color, setColor, Qt::black)
    PUBLISHED(QColor, rimColor, setRimColor, Qt::transparent)

public:
    IslandOutline();

private:
    int reach() const override { return 1; }
    QImage picture(const Sample &sample) override;
};
