/*
 * Translates mouse and touchpad input on the head into calls to the controller, which decides what
 * is a press, a drag or a swipe. The one thing remembered here is the scroll direction, settled
 * when a swipe begins.
 */
#include "HUD/HudDragHandle.h"

#include "App/Companion/Hud/CompanionHudController.h"
#include "Platform/Facilities/TouchPad.h"
#include "Platform/Platform.h"

/// The fingers move 15 points for what a wheel reports as one notch.
constexpr double anglePerPoint = 8;

static QPointF pointerOf(const QMouseEvent &event)
{
    // The conversion works on rectangles, so the point travels as one without a size.
    const Frame place = Platform::current().screens->fromQt(QRectF(event.globalPosition(), QSizeF(0, 0)));
    return {place.x, place.y};
}

HudDragHandle::HudDragHandle()
{
    setAcceptedMouseButtons(Qt::LeftButton);
    // Keeps an item further up, such as a flickable, from taking over the drag.
    setKeepMouseGrab(true);
}

bool HudDragHandle::contains(const QPointF &point) const
{
    // Only the circle counts, so presses in the corners go to what lies behind.
    return QLineF(point, boundingRect().center()).length() <= width() / 2;
}

void HudDragHandle::mousePressEvent(QMouseEvent *event)
{
    m_hud->dragBegan(pointerOf(*event));
}

void HudDragHandle::mouseMoveEvent(QMouseEvent *event)
{
    m_hud->dragMoved(pointerOf(*event));
}

void HudDragHandle::mouseReleaseEvent(QMouseEvent *)
{
    m_hud->headReleased();
}

void HudDragHandle::mouseUngrabEvent()
{
    // The grab can be lost without a release, and the press must still end.
    m_hud->finishHeadPress();
}

void HudDragHandle::wheelEvent(QWheelEvent *event)
{
    const QPoint angle = event->angleDelta();
    if (!m_hud->isSwiping()) {
        constexpr int notch = QWheelEvent::DefaultDeltasPerStep;
        // Checked only before a swipe, since a later step of the fingers may happen to be a
        // multiple of 120. A step of 120 or 240 is a wheel's, one of 7 starts a swipe.
        if (angle.x() % notch == 0 && angle.y() % notch == 0)
            return event->ignore(); // a mouse's wheel
        m_scrollsNaturally = event->inverted() || TouchPad::scrollsNaturally();
    }
    // An angle of (-16, 40) becomes (2, 5) points, or (-2, -5) with natural scrolling.
    const QPointF travel = QPointF(-angle.x(), angle.y()) / anglePerPoint;
    m_hud->handleSwipe(m_scrollsNaturally ? -travel : travel);
}

#include "moc_HudDragHandle.cpp"
