#pragma once

#include "HUD/HudWindow.h"

/// The window of the companion's head, which stands in its middle and moves with it.
class HudHeadWindow : public HudWindow
{
public:
    HudHeadWindow(CompanionHudController &hud, QQmlEngine &engine);

    QMargins marginsOffScreen() const override;

private:
    bool event(QEvent *event) override;
    void follow() override;
    void place();

    QSize m_room;
};
