#pragma once

#include <QQuickWindow>

/// An `OverlayWindow` for QML, whose frames cost as little as they can.
class OverlayView : public QQuickWindow
{
    Q_OBJECT

public:
    explicit OverlayView(const QString &title);
};
