#include "App/StatusMenu/StatusMenu.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Presentation/PresentationState.h"
#include "App/StatusMenu/BrainMenu.h"
#include "App/Talk/TalkState.h"
#include "Desktop/AccessibilityGate.h"
#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/PressToTypeCopy.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenResourceBundle.h"
#include "Settings/HotkeySettings.h"

using namespace Qt::StringLiterals;

static QString labelOf(Hotkey hotkey)
{
    return BrillhavenSettings::loadHotkey(hotkey).label;
}

static QString toolTip()
{
    return u"Brillhaven: %1 Type; %2 Talk"_s.arg(labelOf(Hotkey::Type), labelOf(Hotkey::Talk));
}

static QImage loadMenuBarTemplateIcon(const Bundle &program)
{
    const auto resources = BrillhavenResourceBundle::locate(program);
    return resources ? QImage(resources->resourceFolder + "/MenuBarIcon.png"_L1) : QImage();
}

/// Chosen when the menu opens: the click on its row lies outside the island, which may close before the row is called.
static std::function<void()> toggleExpand(IslandState &island)
{
    if (island.isExpanded())
        return [&island] { island.minimizeIsland(); };
    return [&island] { island.open(IslandState::Opening::FromAfar); };
}

/// What the island's button would send is stopped here.
static void toggleTalk(TalkState &talk)
{
    if (talk.talkSends())
        talk.stopListening(TalkState::Minimize::Yes);
    else
        talk.toggleListening();
}

static void openGeneralSettings(IslandState &island)
{
    island.openSettings();
    island.open(IslandState::Opening::FromAfar);
}

StatusMenu::StatusMenu(AppState &app) : m_app(app), m_tray(*Platform::current().tray), m_gatewayMenu(app) {}

StatusMenu::~StatusMenu()
{
    m_tray.setMenu({}); // the tray lives longer than the objects that the rows call
}

void StatusMenu::installStatusItem()
{
    m_tray.setToolTip(toolTip());
    m_tray.show(loadMenuBarTemplateIcon(Platform::current().bundle), u"BH"_s);
}

void StatusMenu::installStatusMenu()
{
    connect(&m_tray, &Tray::menuAboutToOpen, this, &StatusMenu::menuNeedsUpdate);
    connect(&m_gatewayMenu, &GatewayMenu::itemsChanged, this, &StatusMenu::refreshItems);
    refreshItems();
}

void StatusMenu::menuNeedsUpdate()
{
    m_tray.setToolTip(toolTip());
    refreshItems();
    m_gatewayMenu.refreshStatus();
}

void StatusMenu::refreshItems()
{
    IslandState *island = m_app.island();
    const bool isSilent = m_app.presentation()->silentWorkMode();
    const bool isTyping = DictationController::shared().settings().enabled();
    TrayMenu items{
        {u"Start / Stop Talk (%1)"_s.arg(labelOf(Hotkey::Talk)), [this] { toggleTalk(*m_app.talk()); }},
        {PressToTypeCopy::menuTitle(labelOf(Hotkey::Type), isTyping), [this] { togglePressToType(); }, isTyping},
        {.title = u"Expand / Collapse"_s, .action = toggleExpand(*island), .key = Qt::Key_E},
        {.title = u"Settings…"_s, .action = [island] { openGeneralSettings(*island); }, .key = Qt::Key_Comma},
        {.title = u"Brain"_s, .submenu = BrainMenu::items(m_app)},
        {isSilent ? u"Silent Work Mode (on)"_s : u"Silent Work Mode"_s, [this] { toggleSilentWork(); }, isSilent},
        TrayItem::separator(),
    };
    std::ranges::move(m_gatewayMenu.items(), std::back_inserter(items));
    items.push_back(TrayItem::separator());
    items.push_back({.title = u"Quit Brillhaven"_s, .action = [this] { Q_EMIT quitChosen(); }, .key = Qt::Key_Q});
    m_tray.setMenu(items);
}

void StatusMenu::togglePressToType()
{
    DictationSettings &settings = DictationController::shared().settings();
    const bool isOn = !settings.enabled();
    settings.setEnabled(isOn);
    refreshItems();

    const QString key = labelOf(Hotkey::Type);
    ActivityState &activity = *m_app.activity();
    activity.setStatusMessage(isOn ? u"Press to Type on: hold %1"_s.arg(key) : u"Press to Type off"_s);
    activity.pushActivity(ActivityKind::Lifecycle, isOn ? u"Press to Type enabled"_s : u"Press to Type disabled"_s,
                          u"%1 · tray"_s.arg(key));
    log(isOn ? u"[Brillhaven] Press to Type ON" : u"[Brillhaven] Press to Type OFF");
}

void StatusMenu::toggleSilentWork()
{
    m_app.presentation()->applySilentWorkMode(!m_app.presentation()->silentWorkMode());
    refreshItems();
}

#include "moc_StatusMenu.cpp"
