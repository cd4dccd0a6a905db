#pragma once

#include <QObject>
#include <QRegion>

class IslandPanelPresentation;
class IslandState;
class PanelFrameDriver;
class PanelWindow;

/// Lets the pointer through the window wherever the island is not. A desktop without transparency also needs the window
/// cut to what it shows. If a desktop takes all clicks on the window, the window is made no larger than the island.
class PanelShape : public QObject
{
public:
    PanelShape(PanelWindow &window, PanelFrameDriver &driver, const IslandState &island);

    /// Where the window takes the pointer, in its own coordinates.
    const QRegion &inputRegion() const { return m_inputRegion; }

    /// Whether clicks on the collapsed island reach the window beneath it.
    void letClicksThrough(bool lets);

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
    const bool m_mayLetClicksThrough;
    bool m_letsClicksThrough = false;
    QRegion m_inputRegion;
    bool m_isCut = false; ///< set on a desktop without transparency, which would paint the rest of the window black
};
