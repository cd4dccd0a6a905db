#pragma once

#include "Platform/DelayedWork.h"

#include <QObject>
#include <QPointF>

#include <optional>

class IslandState;
class PanelShape;
class PanelWindow;

/// Tells the state when the pointer enters, moves in and leaves the notch of the collapsed island, also while it drags
/// files. The open island tells this itself.
///
/// An island that is only a strip belongs to the window beneath as soon as the pointer comes: that window gets all
/// clicks there, and once a button was used, the pointer is there for the window and not for the island.
class CollapsedHoverTracker : public QObject
{
public:
    CollapsedHoverTracker(PanelWindow &window, PanelShape &shape, IslandState &island);

private:
    bool eventFilter(QObject *window, QEvent *event) override;
    std::optional<QPointF> overNotch(QPointF place) const;
    void noteUse();
    bool lookAtStrip();
    void publishCollapsedHover(std::optional<QPointF> pointer);

    const PanelWindow &m_window;
    PanelShape &m_shape;
    IslandState &m_island;
    std::optional<QPointF> m_pointer; ///< on the desktop; none while it is not over the notch
    bool m_bringsFiles = false;
    bool m_isUsed = false;
    bool m_wasExpanded = false;
    DelayedWork m_nextLook;
};
