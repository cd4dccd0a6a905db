/*
 * Follows the island's theme and tells QML when the glass look comes or goes.
 */
#include "Notch/Style/IslandPalette.h"

#include "Notch/AppForQml.h"

IslandPalette::IslandPalette()
{
    connect(AppForQml::state->presentation(), &PresentationState::islandThemeChanged, this,
            &IslandPalette::followTheme);
    followTheme();
}

QColor IslandPalette::faded(QColor color, double opacity)
{
    color.setAlphaF(color.alphaF() * float(opacity));
    return color;
}

void IslandPalette::followTheme()
{
    const bool isGlass = AppForQml::state->presentation()->islandTheme() == IslandTheme::MacGlass;
    // Stores the new value before telling QML, and stays silent when a change of theme leaves it
    // as it was.
    if (std::exchange(m_isGlass, isGlass) != isGlass)
        Q_EMIT themeChanged();
}

#include "moc_IslandPalette.cpp"
