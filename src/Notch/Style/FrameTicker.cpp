#include "Notch/Style/FrameTicker.h"

#include "Platform/Facilities/ReducedMotion.h"
#include "Platform/Platform.h"

#include <QQuickItem>
#include <QQuickWindow>

FrameTicker::FrameTicker(QQuickItem &item, int framesPerSecond, const std::function<void()> &tick)
    : m_item(item), m_timer(&item)
{
    setFramesPerSecond(framesPerSecond);
    QObject::connect(&m_timer, &QTimer::timeout, &item, tick);
    QObject::connect(&item, &QQuickItem::visibleChanged, &m_timer, [this] { startOrStop(); });
    QObject::connect(&ReducedMotion::shared(), &ReducedMotion::isOnChanged, &m_timer, [this] { startOrStop(); });
    QObject::connect(&item, &QQuickItem::windowChanged, &m_timer, [this](const QQuickWindow *window) {
        QObject::disconnect(m_windowVisibility);
        if (window)
            m_windowVisibility =
                QObject::connect(window, &QWindow::visibleChanged, &m_timer, [this] { startOrStop(); });
        startOrStop();
    });
}

void FrameTicker::setWanted(bool isWanted)
{
    m_isWanted = isWanted;
    startOrStop();
}

void FrameTicker::setFramesPerSecond(int framesPerSecond)
{
    if (const int interval = 1000 / framesPerSecond + 1; interval != m_timer.interval())
        m_timer.setInterval(interval); // which starts a running timer anew
}

double FrameTicker::now()
{
    constexpr double startOf2001 = 978'307'200;
    return double(Platform::current().clock->now().toMSecsSinceEpoch()) / 1000 - startOf2001;
}

void FrameTicker::startOrStop()
{
    const bool isSeen = m_item.isVisible() && m_item.window() && m_item.window()->isVisible();
    if (!m_isWanted || !isSeen || ReducedMotion::shared().isOn())
        m_timer.stop();
    else if (!m_timer.isActive())
        m_timer.start();
}
