#include "App/StatusMenu/StatusMenu.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "App/Chat/ChatState.h"
#include "Settings/HotkeySettings.h"
#include "App/Island/IslandHover.h"
#include "App/Island/IslandState.h"
#include "App/Island/SettingsUIState.h"
#include "Channels/MessagingGatewayService.h"
#include "Settings/BrainSettings.h"
#include "Settings/ChannelSettings.h"

#include "App/Activity/ActivityState.h"
#include "BackgroundWork.h"
#include "FakeAlerts.h"
#include "FakeMicrophone.h"
#include "FakeTray.h"
#include "TestCredentials.h"
#include "TestServer.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace BrillhavenSettings;

namespace {

/// Disabled rows stand in brackets.
QString picture(const TrayMenu &menu)
{
    QStringList rows;
    for (const TrayItem &item : menu) {
        const QString title = item.isChecked ? u"✓ "_s + item.title : item.title;
        rows << (item.action || !item.submenu.empty() ? title : u'[' + title + u']');
    }
    return rows.join(u'|');
}

struct StatusMenuTest : TestCredentials
{
    FakeTray &tray = platform.use<FakeTray>(platform.tray);
    FakeAlerts &alerts = platform.use<FakeAlerts>(platform.alerts);
    MessagingGatewayService &gateway = MessagingGatewayService::shared();
    AppState app;
    IslandState &island = *app.island();
    StatusMenu menu{app};

    StatusMenuTest()
    {
        menu.installStatusItem();
        menu.installStatusMenu();
    }
    ~StatusMenuTest() override { finishBackgroundWork(app); } // a chosen brain is probed
};

} // namespace

TEST_F(StatusMenuTest, showsHowThingsStandWhenItOpens)
{
    EXPECT_EQ(tray.toolTip, u"Brillhaven: Right Alt Type; Right Super Talk"_s);
    saveHotkey(Hotkey::Talk, defaultHotkey(Hotkey::Type));
    tray.choose(u"Silent Work Mode"_s);

    EXPECT_EQ(tray.toolTip, u"Brillhaven: Right Alt Type; Right Alt Talk"_s);
    EXPECT_EQ(picture(tray.menu),
              u"Start / Stop Talk (Right Alt)|✓ Press to Type: Right Alt|Expand / Collapse|Settings…|Brain|"
              "✓ Silent Work Mode (on)|[]|"
              "Gateway: off|Gateway Doctor…|Open Channels Settings…|[]|Quit Brillhaven"_s);
}

TEST_F(StatusMenuTest, switchesPressToType)
{
    tray.choose(u"Press to Type: Right Alt"_s);
    EXPECT_EQ(liveStore().truth(u"bh.dictation.enabled"), false);
    EXPECT_FALSE(tray.menu[1].isChecked);
    tray.choose(u"Press to Type: Right Alt (off)"_s);
    EXPECT_EQ(app.activity()->statusMessage(), u"Press to Type on: hold Right Alt"_s);
}

TEST_F(StatusMenuTest, startsAndStopsTalk)
{
    auto &microphone = platform.use<FakeMicrophone>(platform.microphone);
    for (const bool isOn : {true, false}) {
        tray.choose(u"Start / Stop Talk (Right Super)"_s);
        finishBackgroundWork(app);
        EXPECT_EQ(microphone.isOpen(), isOn);
    }
    EXPECT_EQ(app.activity()->statusMessage(), u"Goodnight"_s) << "and nothing is sent";
}

TEST_F(StatusMenuTest, hasInitialsWhereNoIconIsFound)
{
    EXPECT_TRUE(tray.icon.isNull());
    EXPECT_EQ(tray.title, u"BH"_s);
}

TEST(StatusMenuIcon, comesFromTheProgramsResources)
{
    TestPlatform platform;
    auto &tray = platform.use<FakeTray>(platform.tray);
    platform.bundle.resourceFolder = platform.folders.home;
    const QString folder = platform.folders.home + u"/Brillhaven_Brillhaven.bundle"_s;
    QDir().mkpath(folder);
    QImage(7, 7, QImage::Format_ARGB32).save(folder + u"/MenuBarIcon.png"_s);
    AppState app;
    StatusMenu(app).installStatusItem();
    EXPECT_EQ(tray.icon.width(), 7);
}

TEST_F(StatusMenuTest, steersTheIsland)
{
    tray.choose(u"Settings…"_s);
    EXPECT_TRUE(island.showSettings());
    tray.choose(u"Expand / Collapse"_s);
    EXPECT_FALSE(island.isExpanded());
    EXPECT_TRUE(island.userCollapsedIsland());

    tray.choose(u"Expand / Collapse"_s);
    EXPECT_TRUE(island.isExpanded());
    const TrayItem toggle = tray.open()[2];
    island.minimizeIsland(); // by the click on that row
    toggle.action();
    EXPECT_FALSE(island.isExpanded());

    tray.choose(u"Choose model…"_s);
    EXPECT_TRUE(island.isExpanded());
    EXPECT_FALSE(island.userCollapsedIsland());
    EXPECT_FALSE(island.showModelPicker());
    platform.time().advance(0ms);
    EXPECT_TRUE(island.showModelPicker());
}

TEST_F(StatusMenuTest, whatItOpensStaysUntilThePointerHasBeenThere)
{
    for (const QString &row : {u"Expand / Collapse"_s, u"Settings…"_s, u"Choose model…"_s, u"Gateway Doctor…"_s,
                               u"Open Channels Settings…"_s}) {
        tray.choose(row);
        finishBackgroundWork(app);
        island.hover().armHoverLeaveWatch(); // as the running program does at each opening
        platform.time().advance(5s);
        EXPECT_TRUE(island.isExpanded()) << row.toStdString();

        island.setHovering(true);
        island.setHovering(false);
        platform.time().advance(1s);
        EXPECT_FALSE(island.isExpanded()) << row.toStdString();
    }
}

TEST_F(StatusMenuTest, listsProvidersAndUsableRecentBrains)
{
    const QString providers = u"|[]|OpenAI cloud|Local LLM (Ollama / LM Studio / Qwen)|✓ Grok (xAI OAuth)|"
                              "Claude (Anthropic)|NVIDIA NIM|[]|"_s;
    llmProvider.set(LLMProvider::Grok);
    app.brain()->setLlmSelectedModel({});
    app.brain()->setLlmModelSlug({});
    app.brain()->setBrainRecents({{u"gone"_s, u"x"_s}, {u"grok"_s, {}}});
    EXPECT_EQ(picture(tray.open()[4].submenu), u"[Grok]"_s + providers + u"Choose model…"_s);

    app.brain()->setLlmModelSlug(u"b"_s);
    app.brain()->setBrainRecents({{u"claude"_s, u"b"_s}, {u"grok"_s, u"b"_s}});
    EXPECT_EQ(picture(tray.open()[4].submenu), u"[Grok · b]"_s + providers + u"Claude · b|✓ Grok · b|[]|Choose model…"_s);
}

TEST_F(StatusMenuTest, recordsAChosenBrainOnce)
{
    const BrainChoice older{u"grok"_s, u"older"_s};
    app.brain()->setBrainRecents({older});
    tray.choose(u"Grok · older"_s);
    EXPECT_EQ(llmProvider(), LLMProvider::Grok);
    EXPECT_EQ(llmGrokModel(), u"older"_s);
    EXPECT_EQ(app.brain()->brainRecents(), QList{older});

    tray.choose(u"NVIDIA NIM"_s);
    EXPECT_EQ(app.brain()->brainRecents().first().providerRaw, u"nim"_s);
}

TEST_F(StatusMenuTest, tellsHowTheGatewayIs)
{
    tray.choose(u"Gateway: off"_s);
    telegramEnabled.set(true);
    gateway.setLastError(u"<b>gone"_s);
    tray.choose(u"Gateway: Enabled but offline"_s);
    imessageEnabled.set(true);
    gateway.setLastError({});
    TestServer child("200 OK", R"({"imessage":{"live":true}})");
    const quint16 port = child.server().serverPort();
    liveStore().set(u"brillhaven.messagingGatewayPort", qint64(port));
    wait(gateway.refreshStatus());
    tray.choose(u"Gateway: online"_s);
    waitUntil([this] { return alerts.shown.size() == 3; });

    const struct
    {
        QString message;
        qsizetype buttons;
        Alert::Style style;
    } expected[] = {
        {u"Gateway off — enable Telegram in Settings → Advanced → Channels\nTelegram: off"_s,
         2, Alert::Warning},
        {u"Gateway enabled but offline · :9988\nTelegram: starting / not live\nError: <b>gone"_s, 3,
         Alert::Warning},
        {u"Messaging gateway online · :%1\nTelegram: starting / not live"_s.arg(port), 2,
         Alert::Informational},
    };
    ASSERT_EQ(alerts.shown.size(), 3);
    for (const auto &[message, buttons, style] : expected) {
        const Alert alert = alerts.shown.takeFirst();
        EXPECT_EQ(alert.message, message);
        EXPECT_EQ(alert.buttons.size(), buttons);
        EXPECT_EQ(alert.style, style);
    }
    EXPECT_EQ(app.activity()->statusMessage(), u"Messaging gateway online · :%1"_s.arg(port));
    EXPECT_FALSE(island.showSettings());
}

TEST_F(StatusMenuTest, theDoctorReportsInChatAndAlertAndOffersARestart)
{
    telegramEnabled.set(true);
    alerts.answer = 2;
    tray.choose(u"Gateway Doctor…"_s);
    finishBackgroundWork(app);

    ASSERT_EQ(alerts.shown.size(), 1);
    EXPECT_EQ(alerts.shown[0].title, u"Gateway Doctor — issues"_s);
    EXPECT_TRUE(alerts.shown[0].message.startsWith(u"✓ Gateway process: Enabled\n"));
    EXPECT_TRUE(app.chat()->orchestratorChat().last().text.startsWith(
        u"# Gateway Doctor\nGateway offline · :9988\n\n✓ **Gateway process** — Enabled\n"));
    EXPECT_EQ(island.islandPane(), IslandPane::Chat);
    EXPECT_TRUE(island.isExpanded());

    platform.time().advance(399ms);
    EXPECT_EQ(tray.menu[7].title, u"Gateway: Enabled but offline"_s);
    platform.time().advance(1ms);
    finishBackgroundWork(app);
    EXPECT_EQ(tray.menu[7].title, u"Gateway: Gateway script blocked"_s);

    alerts.answer = 1;
    tray.choose(u"Gateway Doctor…"_s);
    finishBackgroundWork(app);
    EXPECT_TRUE(island.showSettings());
    EXPECT_EQ(SettingsUIState::shared().foldedSection(), u"channels"_s);
}
