/*
 * Makes the settings pages, their row records and the shared settings state known to QML. A page
 * takes an AppState in its constructor, but QML can only create types that have a default
 * constructor, so PAGE_FOR_QML derives a class that passes in the shared state and registers it
 * under the page's own name. Each view that declares a page thus gets its own object over the same
 * AppState. AppForQml::state must be set before the first such view loads, since the constructor
 * dereferences it.
 */
#pragma once

#include "App/Settings/Advanced/BrowserControlPage.h"
#include "App/Settings/Advanced/ChannelsPage.h"
#include "App/Settings/Advanced/ConnectorsPage.h"
#include "App/Settings/Advanced/GuardrailsPage.h"
#include "App/Settings/Advanced/ModulesPage.h"
#include "App/Settings/Advanced/ToolsPage.h"
#include "App/Settings/Brain/AdvancedBrainPage.h"
#include "App/Settings/Brain/BasicBrainPage.h"
#include "App/Settings/Brain/LocalModelPage.h"
#include "App/Settings/Brain/LocalStackPage.h"
#include "App/Settings/Brain/NimKeyPage.h"
#include "App/Settings/Brain/NimModelPage.h"
#include "App/Settings/Brain/ProviderModelPage.h"
#include "App/Settings/Companion/AvatarModelPage.h"
#include "App/Settings/Companion/HudPage.h"
#include "App/Settings/Companion/LookPage.h"
#include "App/Settings/Companion/MascotEditorPage.h"
#include "App/Settings/Companion/SoulPage.h"
#include "App/Settings/Dictation/DictionaryEditorPage.h"
#include "App/Settings/Dictation/PressToTypePage.h"
#include "App/Settings/Dictation/ReplacementRow.h"
#include "App/Settings/Dictation/SnippetEditorPage.h"
#include "App/Settings/Dictation/TypeBehaviorPage.h"
#include "App/Settings/Dictation/TypeCleanupPage.h"
#include "App/Settings/Dictation/TypeEnginePage.h"
#include "App/Settings/HotkeysPage.h"
#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPaneChrome.h"
#include "App/Island/SettingsUIState.h"
#include "App/Settings/SystemPage.h"
#include "App/Settings/Voice/EdgeVoicePage.h"
#include "App/Settings/Voice/HearingPage.h"
#include "App/Settings/Voice/TalkPage.h"
#include "App/Settings/Voice/VoicePage.h"
#include "Notch/AppForQml.h"
#include "Notch/RecordsForQml.h"

/// Lets a view make its page object: `HotkeysPage { id: page }`.
#define PAGE_FOR_QML(Page)                          \
    class Page##ForQml : public Page                \
    {                                               \
        Q_OBJECT                                    \
        QML_NAMED_ELEMENT(Page)                     \
    public:                                         \
        Page##ForQml() : Page(*AppForQml::state) {} \
    };

// PAGE_FOR_QML(HotkeysPage), for example, makes the class HotkeysPageForQml, which QML knows as
// HotkeysPage. A new page needs an entry here and its header included above, because a class can
// only derive from a complete type.
PAGE_FOR_QML(SettingsPaneChrome)
PAGE_FOR_QML(HotkeysPage)
PAGE_FOR_QML(HearingPage)
PAGE_FOR_QML(TalkPage)
PAGE_FOR_QML(TypeBehaviorPage)
PAGE_FOR_QML(TypeCleanupPage)
PAGE_FOR_QML(DictionaryEditorPage)
PAGE_FOR_QML(SnippetEditorPage)
PAGE_FOR_QML(PressToTypePage)
PAGE_FOR_QML(AdvancedBrainPage)
PAGE_FOR_QML(BasicBrainPage)
PAGE_FOR_QML(LocalModelPage)
PAGE_FOR_QML(LocalStackPage)
PAGE_FOR_QML(NimKeyPage)
PAGE_FOR_QML(NimModelPage)
PAGE_FOR_QML(ProviderModelPage)
PAGE_FOR_QML(TypeEnginePage)
PAGE_FOR_QML(ChannelsPage)
PAGE_FOR_QML(EdgeVoicePage)
PAGE_FOR_QML(VoicePage)
PAGE_FOR_QML(ConnectorsPage)
PAGE_FOR_QML(ModulesPage)
PAGE_FOR_QML(GuardrailsPage)
PAGE_FOR_QML(BrowserControlPage)
PAGE_FOR_QML(AvatarModelPage)
PAGE_FOR_QML(HudPage)
PAGE_FOR_QML(LookPage)
PAGE_FOR_QML(MascotEditorPage)
PAGE_FOR_QML(SoulPage)
PAGE_FOR_QML(SystemPage)
PAGE_FOR_QML(ToolsPage)

RECORD_FOR_QML(ConnectorLine, connectorLine)
RECORD_FOR_QML(EmailRuleRow, emailRuleRow)
RECORD_FOR_QML(HotkeyLine, hotkeyLine)
RECORD_FOR_QML(ReplacementRow, replacementRow)
RECORD_FOR_QML(RuntimeRow, runtimeRow)
RECORD_FOR_QML(SettingsChoice, settingsChoice)
RECORD_FOR_QML(SettingsModeItem, settingsModeItem)
RECORD_FOR_QML(SettingsTab, settingsTab)
RECORD_FOR_QML(SwitchRow, switchRow)

struct SettingsUIStateForQml
{
    // SettingsUIState is registered directly, without a derived class, since all views must see
    // one and the same object.
    Q_GADGET
    QML_FOREIGN(SettingsUIState)
    QML_NAMED_ELEMENT(SettingsUIState)
    QML_SINGLETON

public:
    // The engine calls this when QML first uses the singleton; a second engine would get the same
    // object.
    static SettingsUIState *create(QQmlEngine *, QJSEngine *)
    {
        // The object belongs to C++. Without this line the engine would take it over and delete it
        // at its own end, leaving shared() with a dead object.
        QJSEngine::setObjectOwnership(&SettingsUIState::shared(), QJSEngine::CppOwnership);
        return &SettingsUIState::shared();
    }
};
