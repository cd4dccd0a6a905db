#pragma once

#include "HUD/HudWindow.h"
#include "Platform/DelayedWork.h"

/// The window of the companion's bubble, which is an item in it. While the bubble is open it covers the head's whole
/// screen, if the desktop lets clicks through it.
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
