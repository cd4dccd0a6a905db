#include "Notch/Panel/HorizontalSwipeCatcher.h"

#include "Platform/Facilities/Clock.h"
#include "Platform/Platform.h"

#include <QQuickWindow>

/// 30 points for each step of a wheel, so that two steps make a swipe.
constexpr double pointsPerWheelUnit = 30.0 / int(QWheelEvent::DefaultDeltasPerStep);

HorizontalSwipeCatcher::HorizontalSwipeCatcher()
{
    connect(this, &QQuickItem::windowChanged, this, [this](QQuickWindow *window) {
        if (window)
            window->installEventFilter(this);
    });
}

bool HorizontalSwipeCatcher::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() != QEvent::Wheel || watched != window() || !isVisible() || !isEnabled())
        return false;
    const auto &wheel = *static_cast<QWheelEvent *>(event);
    if (!contains(mapFromScene(wheel.position())))
        return false;

    const QPointF delta =
        wheel.pixelDelta().isNull() ? QPointF(wheel.angleDelta()) * pointsPerWheelUnit : QPointF(wheel.pixelDelta());
    if (const auto direction = m_swipe.scroll(delta, wheel.phase(), Platform::current().clock->elapsed())) {
        // Sent later, since the pane under the pointer must get this event first.
        const bool forward = direction == HorizontalSwipe::Direction::Forward;
        QMetaObject::invokeMethod(this, [this, forward] { Q_EMIT swiped(forward); }, Qt::QueuedConnection);
    }
    return false;
}

#include "moc_HorizontalSwipeCatcher.cpp"
