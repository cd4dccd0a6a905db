#pragma once

#include <QImage>
#include <QQuickPaintedItem>

/// The avatar's still picture on its dark ground. It is read when it is first visible.
class AvatarStill : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(double radius MEMBER m_radius NOTIFY radiusChanged)

public:
    AvatarStill();

    void paint(QPainter *painter) override;
    Q_SIGNAL void radiusChanged();

protected:
    void componentComplete() override;

private:
    void readIfVisible();

    double m_radius = 0;
    bool m_isAskedFor = false;
    QImage m_picture;
};
