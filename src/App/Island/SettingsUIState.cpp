/*
 * Turns a requested name into a tab id and an optional section, and resets the scroll position
 * before listeners hear of the selection.
 */
#include "App/Island/SettingsUIState.h"

#include "App/Island/SettingsProductSurface.h"
#include "Platform/Platform.h"
#include "Settings/BrillhavenSettings.h"

SettingsUIState &SettingsUIState::shared()
{
    return Platform::current().shared<SettingsUIState>();
}

void SettingsUIState::selectTab(const QString &name)
{
    m_foldedSection = SettingsProductSurface::foldedSection(name);
    m_tabRaw = SettingsProductSurface::remapLegacyTab(name);
    startAtTop();
    Q_EMIT tabSelected();
}

void SettingsUIState::prepareOnOpen()
{
    // Written only while it is off, so opening the settings again doesn't set the same value.
    if (!BrillhavenSettings::settingsAdvanced())
        BrillhavenSettings::settingsAdvanced.set(true);
}

#include "moc_SettingsUIState.cpp"
