#pragma once

#include <QQuickWindow>

/// An `OverlayWindow` for QML, whose frames cost as little as they can.
class OverlayView : public QQuickWindow
{
    Q_OBJECT

public:
    explicit OverlayView(const QString &title);

    /// How far it reaches beyond its screen. Help tips keep out of there.
    virtual QMargins marginsOffScreen() const { return {}; }

    /// By a mouse button or a finger.
    static bool isPress(const QEvent &event);

protected:
    bool event(QEvent *event) override;
};
