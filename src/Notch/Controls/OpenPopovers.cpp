/*
 * Keeps two regions of a window up to date from the popovers registered with it: where they are
 * drawn and where they take input. Areas are added once and never sign off; measure drops them and
 * rebuilds both regions at each frame.
 */
#include "Notch/Controls/OpenPopovers.h"

#include "Notch/Controls/PopoverArea.h"

#include <QPainterPath>
#include <QQuickWindow>

OpenPopovers::OpenPopovers(QQuickWindow &window) : QObject(&window)
{
    connect(&window, &QQuickWindow::afterAnimating, this, &OpenPopovers::measure);
}

OpenPopovers &OpenPopovers::of(QQuickWindow &window)
{
    auto *existing = window.findChild<OpenPopovers *>(QString(), Qt::FindDirectChildrenOnly);
    return existing ? *existing : *new OpenPopovers(window);
}

void OpenPopovers::add(PopoverArea &area)
{
    if (!m_areas.contains(&area))
        m_areas << &area;
}

void OpenPopovers::dismissAll()
{
    // A copy, since a handler of dismissed may change the list; the guarded pointers turn null if
    // it destroys an area.
    const auto areas = m_areas;
    for (const auto &area : areas) {
        if (area)
            Q_EMIT area->dismissed();
    }
}

void OpenPopovers::measure()
{
    // Must come first: the loop below uses the pointers without a check.
    m_areas.removeIf([this](const QPointer<PopoverArea> &area) { return !area || area->window() != parent(); });

    QRegion input;
    QRegion visible;
    for (const auto &area : std::as_const(m_areas)) {
        if (!area->isVisible())
            continue;
        const QRect frame = area->mapRectToScene(area->boundingRect()).toAlignedRect();
        QPainterPath outline;
        outline.addRoundedRect(frame, area->radius(), area->radius());
        visible += QRegion(outline.toFillPolygon().toPolygon());
        if (area->takesInput())
            input += frame;
    }
    if (input == m_inputRegion && visible == m_visibleRegion)
        return;
    m_inputRegion = input;
    m_visibleRegion = visible;
    Q_EMIT changed();
}

#include "moc_OpenPopovers.cpp"
