#pragma once

#include "Notch/Window/BorrowedKeys.h"

class IslandState;
class QQuickWindow;

/// Takes the keys from the user's window when the user turns to the island, and gives them back when it closes: with a
/// click into it, with the settings and the model picker, or by opening it from afar. Never for the pointer's hovering.
class PanelKeys : public QObject
{
public:
    PanelKeys(QQuickWindow &window, const IslandState &island, Windows &windows);

    /// Or the companion does, if it had them last.
    void takeAgain();

private:
    bool eventFilter(QObject *window, QEvent *event) override;
    void update();

    BorrowedKeys m_keys;
    const IslandState &m_island;
    bool m_wasClicked = false; ///< since the island opened, or the user last went elsewhere
    bool m_wantsKeys = false;
};
