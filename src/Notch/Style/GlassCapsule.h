#pragma once

#include <QQuickPaintedItem>

/// Dark glass with a sheen, a bright rim and a shadow. The item is `shadowRoom` larger than the capsule on every side.
class GlassCapsule : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int shadowRoom READ shadowRoom CONSTANT)

public:
    GlassCapsule() { setAntialiasing(true); }

    int shadowRoom() const { return 2; }
    void paint(QPainter *painter) override;
};
