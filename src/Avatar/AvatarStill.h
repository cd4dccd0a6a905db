#pragma once

#include <QImage>
#include <QQuickPaintedItem>

/// The video avatar's still picture, on its dark ground, or a named one of the 3D face. It is read when it is first
/// visible. A named one comes with the program's code, so that it is there in the window's first frame.
class AvatarStill : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString name MEMBER m_name NOTIFY nameChanged)
    Q_PROPERTY(double radius MEMBER m_radius NOTIFY radiusChanged)

public:
    AvatarStill();

    void paint(QPainter *painter) override;
    Q_SIGNAL void nameChanged();
    Q_SIGNAL void radiusChanged();

protected:
    void componentComplete() override;

private:
    void readIfVisible();

    QString m_name;
    double m_radius = 0;
    bool m_isAskedFor = false;
    QImage m_picture;
};
