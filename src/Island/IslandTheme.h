#pragma once

#include <QObject>

class PreferenceStore;

/// The island's two looks. QML writes `IslandThemes.IslandTheme.MacGlass`.
namespace IslandThemes {
Q_NAMESPACE

enum class IslandTheme { Charcoal, MacGlass };
Q_ENUM_NS(IslandTheme)

QString rawValue(IslandTheme theme);

/// The choice lies in the standard store, not with the settings.
IslandTheme saved(const PreferenceStore &standard);
void save(IslandTheme theme, PreferenceStore &standard);

} // namespace IslandThemes

using IslandThemes::IslandTheme;
