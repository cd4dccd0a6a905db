#pragma once

#include "Platform/Windows.h"

class IslandState;
class QQuickWindow;

/// Takes the keys from the user's window only for typing, and gives them back afterwards. Typing begins with a click
/// into the island or with the settings and the model picker, never because the pointer has opened the island.
class PanelKeys : public QObject
{
public:
    PanelKeys(QQuickWindow &window, const IslandState &island, Windows &windows);
    ~PanelKeys() override;

private:
    bool eventFilter(QObject *window, QEvent *event) override;
    bool hasFocusedText() const;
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
