#include "Notch/Window/OverlayView.h"

#include "Notch/Window/FramePacer.h"
#include "Platform/Facilities/OverlayWindow.h"

#include <QQuickGraphicsConfiguration>

/// Clearing them is half the cost of a frame without a GPU. Only a clip that is no upright rectangle would need them.
static void dropDepthAndStencil(QQuickWindow &window)
{
    QSurfaceFormat format = window.requestedFormat();
    format.setDepthBufferSize(0);
    format.setStencilBufferSize(0);
    window.setFormat(format);
    QQuickGraphicsConfiguration configuration;
    configuration.setDepthBufferFor2D(false);
    window.setGraphicsConfiguration(configuration);
}

OverlayView::OverlayView(const QString &title)
{
    OverlayWindow::prepare(*this);
    setTitle(title);
    setColor(Qt::transparent);
    dropDepthAndStencil(*this);
    new FramePacer(*this);
}

#include "moc_OverlayView.cpp"
