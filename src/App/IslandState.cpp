/*
 * Keeps two values in step: collapsing the island closes the settings, and showing the settings
 * expands it.
 */
#include "App/IslandState.h"

void IslandState::setSurface(IslandSurface surface)
{
    // Stored before the signal and the follow-up call, so that listeners and the setter called in
    // turn see the new value and the calls end.
    m_surface = surface;
    Q_EMIT surfaceChanged();
    if (m_surface == IslandSurface::Collapsed && m_showSettings)
        closeSettings();
}

void IslandState::setShowSettings(bool show)
{
    m_showSettings = show;
    Q_EMIT showSettingsChanged();
    if (m_showSettings)
        expandSurface();
}

void IslandState::expandSurface()
{
    if (m_surface != IslandSurface::Expanded)
        setSurface(IslandSurface::Expanded);
}

void IslandState::minimizeIsland()
{
    if (m_surface != IslandSurface::Collapsed)
        setSurface(IslandSurface::Collapsed);
}

void IslandState::openSettings()
{
    setShowSettings(true);
}

void IslandState::closeSettings()
{
    setShowSettings(false);
}

#include "moc_IslandState.cpp"
