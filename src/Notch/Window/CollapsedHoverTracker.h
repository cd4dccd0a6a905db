#pragma once

#include <QObject>

class IslandState;
class PanelWindow;

/// Tells the state when the pointer enters and leaves the notch of the collapsed island, also with files that it drags.
/// The open one tells it itself.
class CollapsedHoverTracker : public QObject
{
public:
    CollapsedHoverTracker(PanelWindow &window, IslandState &island);

private:
    bool eventFilter(QObject *window, QEvent *event) override;
    void publishCollapsedHover(bool inside);

    const PanelWindow &m_window;
    IslandState &m_island;
    bool m_inside = false;
    bool m_bringsFiles = false;
};
