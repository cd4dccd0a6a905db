#pragma once

#include <QTimer>

class QQuickItem;

/// Calls an item that draws itself for each frame. It rests while nobody can see the item, or no frames are wanted.
class FrameTicker
{
public:
    FrameTicker(QQuickItem &item, int framesPerSecond, const std::function<void()> &tick);

    void setWanted(bool isWanted);
    void setFramesPerSecond(int framesPerSecond);
    bool isRunning() const { return m_timer.isActive(); }
    double secondsPerTick() const { return m_interval / 1000.0; }

    /// Seconds since 1 January 2001, so that all windows show the same moment.
    static double now();

private:
    void startOrStop();
    bool isScreenDark();

    QQuickItem &m_item;
    QTimer m_timer;
    QMetaObject::Connection m_windowVisibility;
    int m_interval = 0;
    double m_sinceLook = 0;
    bool m_isDark = false;
    bool m_isWanted = false;
};
