#pragma once

#include <QQuickItem>

Q_MOC_INCLUDE("App/Companion/Hud/CompanionHudController.h")
class CompanionHudController;

/// Hands presses, drags and swipes on the round head to the controller.
class HudDragHandle : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(CompanionHudController *hud MEMBER m_hud REQUIRED)

public:
    HudDragHandle();

    bool contains(const QPointF &point) const override;

private:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseUngrabEvent() override;
    void wheelEvent(QWheelEvent *event) override;

    CompanionHudController *m_hud = nullptr;
    bool m_scrollsNaturally = false; ///< found out once for each swipe
};
