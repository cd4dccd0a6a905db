#pragma once

#include <QObject>

class IslandState;
class PanelShape;
class QQuickWindow;

/// The island takes the keys when the user turns to it, by a click or by calling it from afar, and has them until it
/// closes. It never does for the pointer's hovering, nor when it opens by itself.
class PanelKeys : public QObject
{
public:
    PanelKeys(QQuickWindow &window, const PanelShape &shape, IslandState &island);
    ~PanelKeys() override;

private:
    bool eventFilter(QObject *window, QEvent *event) override;

    QQuickWindow &m_window;
    const PanelShape &m_shape;
    IslandState &m_island;
    bool m_isPressedClosed = false;
};
