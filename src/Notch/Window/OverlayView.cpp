#include "Notch/Window/OverlayView.h"

#include "Notch/Window/FramePacer.h"
#include "Platform/Facilities/OverlayWindow.h"

#include <QGuiApplication>
#include <QInputMethod>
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

bool OverlayView::isPress(const QEvent &event)
{
    return event.type() == QEvent::MouseButtonPress || event.type() == QEvent::TouchBegin;
}

bool OverlayView::event(QEvent *event)
{
    // A word that an input method still composes is no part of the text yet, and the click may be on Send.
    if (isPress(*event)) {
        QGuiApplication::inputMethod()->commit();
        QGuiApplication::inputMethod()->reset(); // Fcitx does nothing before
    }
    return QQuickWindow::event(event);
}

#include "moc_OverlayView.cpp"
