/*
 * Swallows the window's update requests during a frame and posts a single one afterwards, however
 * many came.
 */
#include "Notch/Window/FramePacer.h"

#include <QCoreApplication>
#include <QQuickWindow>

FramePacer::FramePacer(QQuickWindow &window) : QObject(&window)
{
    window.installEventFilter(this);
    connect(&window, &QQuickWindow::beforeFrameBegin, this, [this] { m_isDrawing = true; });
    connect(&window, &QQuickWindow::afterFrameEnd, this, &FramePacer::frameEnded);
}

bool FramePacer::eventFilter(QObject *, QEvent *event)
{
    if (event->type() != QEvent::UpdateRequest || !m_isDrawing)
        return false;
    m_isFrameWanted = true;
    return true;
}

void FramePacer::frameEnded()
{
    // Cleared before the request is posted, or the filter would hold that one back too.
    m_isDrawing = false;
    if (std::exchange(m_isFrameWanted, false))
        QCoreApplication::postEvent(parent(), new QEvent(QEvent::UpdateRequest));
}
