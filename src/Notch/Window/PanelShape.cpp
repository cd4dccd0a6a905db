#include "Notch/Window/PanelShape.h"

#include "App/Island/IslandState.h"
#include "App/Panel/PanelFrameDriver.h"
#include "Island/IslandGeometry.h"
#include "Notch/Controls/OpenPopovers.h"
#include "Notch/Window/PanelWindow.h"
#include "Platform/Facilities/OverlayWindow.h"

static QRectF centred(const QRectF &panel, double width, double height)
{
    return {panel.center().x() - width / 2, 0, width, height};
}

static QRegion outline(const NotchPanelShape &shape, const QRectF &frame)
{
    const QTransform enlarged = QTransform::fromScale(8, 8); // at its own size, a curve would become two or three lines
    return enlarged.inverted().map(shape.path(frame).toFillPolygon(enlarged)).toPolygon();
}

PanelShape::PanelShape(PanelWindow &window, PanelFrameDriver &driver, const IslandState &island)
    : m_window(window),
      m_driver(driver),
      m_presentation(driver.presentation()),
      m_island(island),
      m_mayLetClicksThrough(OverlayWindow::letsClicksThrough())
{
    connect(&island, &IslandState::surfaceChanged, this, &PanelShape::updateInput);
    connect(&m_presentation, &IslandPanelPresentation::heightsChanged, this, &PanelShape::updateInput);
    connect(&driver, &PanelFrameDriver::snapped, this, &PanelShape::updateInput);
    connect(&OpenPopovers::of(window), &OpenPopovers::changed, this, &PanelShape::updateInput);
    connect(&window, &PanelWindow::screenFitted, this, [this] {
        fitWindow();
        renewInput();
    });
    connect(&window, &QWindow::screenChanged, this, &PanelShape::renewInput); // the new screen may have another scale
    updateInput();

    connect(&m_presentation, &IslandPanelPresentation::expandedChanged, this, &PanelShape::fitWindow);
    connect(&m_presentation, &IslandPanelPresentation::heightsChanged, this, &PanelShape::fitWindow);
    connect(&OpenPopovers::of(window), &OpenPopovers::changed, this, &PanelShape::fitWindow);
    fitWindow();

    // Connected after the popovers, which measure themselves at the same signal.
    connect(&window, &QQuickWindow::afterAnimating, this, &PanelShape::shrinkMask);
    connect(&window, &QQuickWindow::frameSwapped, this, &PanelShape::growMask);
    OverlayWindow::watchTransparency(this, [this] { checkTransparency(); });
    checkTransparency();
}

QRegion PanelShape::expandedOutline(double height) const
{
    const NotchMetrics &notch = m_window.notch();
    const QRectF panel = m_window.panelRect();
    return outline(IslandGeometry::expandedShape(notch.height),
                   centred(panel, std::min(IslandGeometry::expandedWidth(notch.width), panel.width()), height));
}

QRectF PanelShape::collapsedIsland() const
{
    const QRectF panel = m_window.panelRect();
    return IslandHoverHitShape{.collapsedBandHeight = m_driver.collapsedHeight()}.path(
        centred(panel, IslandGeometry::collapsedWidth(m_window.notch().width), panel.height()));
}

QRegion PanelShape::visibleRegion() const
{
    const double collapsedHeight = m_driver.collapsedHeight();
    const QRegion island = m_presentation.expanded()
        ? expandedOutline(m_presentation.revealHeight(m_window.panelRect().height(), collapsedHeight))
        : outline(IslandGeometry::collapsedShape(collapsedHeight), collapsedIsland());
    return island + OpenPopovers::of(m_window).visibleRegion();
}

/// Makes the window as small as the island, or as large as the screen while popovers need room beside it.
void PanelShape::fitWindow()
{
    if (m_mayLetClicksThrough)
        return;
    const QRectF panel = m_window.panelRect();
    bool hasMoved;
    if (!m_presentation.expanded())
        hasMoved = m_window.coverOnly(
            (m_window.isStrip() ? collapsedIsland() : m_window.collapsedHitRect() | collapsedIsland()).toAlignedRect());
    else if (OpenPopovers::of(m_window).inputRegion().isEmpty())
        hasMoved = m_window.coverOnly(
            centred(panel, panel.width(), std::max(panel.height(), m_driver.sharedPanelFrame().height))
                .toAlignedRect());
    else
        hasMoved = m_window.coverAll();
    if (hasMoved)
        renewInput();
}

/// Sets the input region again, as it may mean other pixels by now.
void PanelShape::renewInput()
{
    m_inputRegion = {};
    updateInput();
}

void PanelShape::letClicksThrough(bool lets)
{
    if (std::exchange(m_letsClicksThrough, lets) != lets)
        updateInput();
}

/// An opening island takes the pointer in its whole final area at once. A collapsed one also takes it in the wing
/// beside the notch: a click on the orb must not reach a window that the orb hides.
void PanelShape::updateInput()
{
    QRegion region;
    if (m_island.isExpanded())
        region = expandedOutline(m_presentation.toContentHeight()) + OpenPopovers::of(m_window).inputRegion();
    else if (!m_letsClicksThrough)
        region = QRegion(m_window.collapsedHitRect().toRect()) + collapsedIsland().toRect();
    if (std::exchange(m_inputRegion, region) != region)
        OverlayWindow::setInputShape(m_window, region);
}

void PanelShape::checkTransparency()
{
    m_isCut = !OverlayWindow::showsTransparency();
    setMask(m_isCut ? visibleRegion() : QRegion());
}

/// Only shrinks the mask: new parts would be black until they are drawn, so they wait for `growMask`.
void PanelShape::shrinkMask()
{
    if (!m_isCut)
        return;
    const QRegion kept = m_window.mask() & visibleRegion();
    if (!kept.isEmpty()) // an empty mask would show the whole window
        setMask(kept);
}

void PanelShape::growMask()
{
    if (m_isCut)
        setMask(visibleRegion());
}

void PanelShape::setMask(const QRegion &mask)
{
    if (mask != m_window.mask())
        m_window.setMask(mask);
}
