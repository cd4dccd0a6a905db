/*
 * Turns the theme into a text and back, and keeps that text under one key of the preference store.
 */
#include "Island/IslandTheme.h"

#include "Platform/Facilities/Preferences.h"

using namespace Qt::StringLiterals;

constexpr QStringView themeKey = u"bh.islandTheme";

QString IslandThemes::rawValue(IslandTheme theme)
{
    return theme == IslandTheme::MacGlass ? u"macGlass"_s : u"charcoal"_s;
}

IslandTheme IslandThemes::saved(const PreferenceStore &standard)
{
    // Any text but the one for MacGlass reads as Charcoal.
    return standard.text(themeKey) == rawValue(IslandTheme::MacGlass) ? IslandTheme::MacGlass : IslandTheme::Charcoal;
}

void IslandThemes::save(IslandTheme theme, PreferenceStore &standard)
{
    standard.set(themeKey, rawValue(theme));
}

#include "moc_IslandTheme.cpp"
