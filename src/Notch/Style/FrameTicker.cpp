/*
 * Runs a timer at the wanted frame rate and stops it when the frames would go unseen or unwanted.
 * startOrStop() decides this from the item, its window, the screen lock, reduced motion and
 * setWanted(), and runs again when one of these changes. A dark screen is handled apart:
 * isScreenDark() looks for it on the ticks and slows the timer instead of stopping it, since only
 * a tick can notice that the screen is back.
 */
#include "Notch/Style/FrameTicker.h"

#include "Platform/Facilities/ReducedMotion.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Facilities/ScreenPower.h"
#include "Platform/Platform.h"

#include <QQuickItem>
#include <QQuickWindow>

constexpr double lookInterval = 5; // seconds between looks whether the screen is on

FrameTicker::FrameTicker(QQuickItem &item, int framesPerSecond, const std::function<void()> &tick)
    : m_item(item), m_timer(&item)
{
    setFramesPerSecond(framesPerSecond);
    QObject::connect(&m_timer, &QTimer::timeout, &item, [this, tick] {
        if (!isScreenDark())
            tick();
    });
    // With m_timer as their context, these connections end with the ticker, although the shared
    // objects live on.
    QObject::connect(&ScreenLock::shared(), &ScreenLock::changed, &m_timer, [this] { startOrStop(); });
    QObject::connect(&item, &QQuickItem::visibleChanged, &m_timer, [this] { startOrStop(); });
    QObject::connect(&ReducedMotion::shared(), &ReducedMotion::isOnChanged, &m_timer, [this] { startOrStop(); });
    QObject::connect(&item, &QQuickItem::windowChanged, &m_timer, [this](const QQuickWindow *window) {
        // A window that the item has left must no longer start or stop the timer.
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
    // For example, 60 frames a second give 1000 / 60 + 1 = 17 ms. The rate must not be 0.
    m_interval = 1000 / framesPerSecond + 1;
    if (!m_isDark && m_interval != m_timer.interval())
        m_timer.setInterval(m_interval); // only if it differs, since this restarts a running timer
}

/// While the screen is off, the timer only checks whether it is on again.
bool FrameTicker::isScreenDark()
{
    // At 84 ms a tick, a lit screen is looked at on every 60th tick. A dark one is looked at on
    // every tick, which then comes once a second.
    m_sinceLook += m_timer.interval() / 1000.0;
    if (m_sinceLook < lookInterval && !m_isDark)
        return false;
    m_sinceLook = 0;
    // The interval is set only on a change, as setting it restarts the timer; m_interval keeps the
    // real rate for the return.
    if (const bool isDark = ScreenPower::isOff(); std::exchange(m_isDark, isDark) != isDark)
        m_timer.setInterval(isDark ? 1000 : m_interval);
    return m_isDark;
}

double FrameTicker::now()
{
    constexpr double startOf2001 = 978'307'200;
    return double(Platform::current().clock->now().toMSecsSinceEpoch()) / 1000 - startOf2001;
}

void FrameTicker::startOrStop()
{
    const bool isSeen = m_item.isVisible() && m_item.window() && m_item.window()->isVisible();
    if (!m_isWanted || !isSeen || ReducedMotion::shared().isOn() || ScreenLock::shared().isOn())
        m_timer.stop();
    else if (!m_timer.isActive())
        m_timer.start();
}
