#pragma once

#include <QQuickWindow>

/// An `OverlayWindow` for QML, whose frames cost as little as they can.
class OverlayView : public QQuickWindow
{
    Q_OBJECT

public:
    explicit OverlayView(const QString &title);

    /// How far the window reaches beyond its screen, where help tips must not lie.
    virtual QMargins marginsOffScreen() const { return {}; }

    /// Whether a mouse button or a finger was pressed.
    static bool isPress(const QEvent &event);

protected:
    bool event(QEvent *event) override;
};
