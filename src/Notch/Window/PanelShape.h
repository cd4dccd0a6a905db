#pragma once

#include <QObject>
#include <QRegion>

class IslandPanelPresentation;
class IslandState;
class PanelFrameDriver;
class PanelWindow;

/// Lets the pointer through the window wherever the island is not. On a desktop without transparency it also cuts the
/// window to what it shows. On one that takes clicks for the whole window, that is no larger than the island.
class PanelShape : public QObject
{
public:
    PanelShape(PanelWindow &window, PanelFrameDriver &driver, const IslandState &island);

    /// In the window's coordinates.
    const QRegion &inputRegion() const { return m_inputRegion; }

private:
    QRegion expandedOutline(double height) const;
    QRectF collapsedIsland() const;
    QRegion visibleRegion() const;
    void fitWindow();
    void renewInput();
    void updateInput();
    void checkTransparency();
    void shrinkMask();
    void growMask();
    void setMask(const QRegion &mask);

    PanelWindow &m_window;
    const PanelFrameDriver &m_driver;
    const IslandPanelPresentation &m_presentation;
    const IslandState &m_island;
    const bool m_letsClicksThrough;
    QRegion m_inputRegion;
    bool m_isCut = false; ///< the desktop would paint the rest of the window black
};
