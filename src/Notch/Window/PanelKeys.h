#pragma once

#include "Platform/Windows.h"

class IslandState;
class QQuickWindow;

/// Takes the keys from the user's window when the user turns to the island, and gives them back when it closes: with a
/// click into it, with the settings and the model picker, or by opening it from afar. Never for the pointer's hovering.
class PanelKeys : public QObject
{
public:
    PanelKeys(QQuickWindow &window, const IslandState &island, Windows &windows);
    ~PanelKeys() override;

private:
    bool eventFilter(QObject *window, QEvent *event) override;
    void update();
    void takeKeys();
    void giveKeysBack();

    QQuickWindow &m_window;
    const IslandState &m_island;
    Windows &m_windows;
    WindowId m_former = 0;
    bool m_wasClicked = false; ///< since the island opened, or the user last went elsewhere
    bool m_wantsKeys = false;
};
