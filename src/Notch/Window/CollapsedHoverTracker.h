#pragma once

#include <QObject>
#include <QPointF>

#include <optional>

class IslandState;
class PanelWindow;

/// Tells the state when the pointer enters, moves in and leaves the notch of the collapsed island, also while it drags
/// files. The open island tells this itself.
class CollapsedHoverTracker : public QObject
{
public:
    CollapsedHoverTracker(PanelWindow &window, IslandState &island);

private:
    bool eventFilter(QObject *window, QEvent *event) override;
    void publishCollapsedHover(std::optional<QPointF> pointer);

    const PanelWindow &m_window;
    IslandState &m_island;
    std::optional<QPointF> m_pointer; ///< on the desktop; none while it is not over the notch
    bool m_bringsFiles = false;
};
