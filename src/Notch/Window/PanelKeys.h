#pragma once

#include <QObject>

class IslandState;
class PanelShape;
class QQuickWindow;

/// Gives the island the keyboard's focus when the user turns to it, by a click or by a call from afar, until it closes.
/// It doesn't take the focus when the pointer only hovers, or when it opens by itself.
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
