#pragma once

#include "HUD/HudWindow.h"
#include "Platform/DelayedWork.h"

/// Covers the head's screen while the bubble is open, if clicks beside it get through. The bubble is an item in it.
class HudBubbleWindow : public HudWindow
{
public:
    HudBubbleWindow(CompanionHudController &hud, QQmlEngine &engine);
    ~HudBubbleWindow() override;

private:
    bool eventFilter(QObject *watched, QEvent *event) override;
    bool event(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void follow() override;
    void openOrClose();

    DelayedWork m_closing;
};
