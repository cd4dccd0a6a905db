#pragma once

#include <QImage>
#include <QQuickPaintedItem>

/// The still picture of the video avatar, on its dark ground, or a named one of the 3D face. It is read when it is
/// first visible. Named pictures are built into the program, so that they are there in the window's first frame.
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
