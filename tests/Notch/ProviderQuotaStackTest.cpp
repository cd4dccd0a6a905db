#include "Quota/UsageStripLayout.h"
#include "Settings/IslandSettings.h"

#include "FakeOpener.h"
#include "ViewStage.h"

using namespace Qt::StringLiterals;
using enum QuotaProvider;

namespace {

struct UsageStrip : testing::Test
{
    UsageStrip() { stage.app.island()->setSurface(IslandState::IslandSurface::Expanded); }

    void publish(const QList<ProviderQuota> &records)
    {
        ProviderQuotas byProvider;
        for (const ProviderQuota &record : records)
            byProvider[record.provider] = record;
        quotas.setProviderQuotas(byProvider);
        quotas.setProviderQuotasLastRefresh(stage.platform.clock->now().addSecs(-200));
        stage.picture();
    }
    void click(const char *meter, const char *button)
    {
        const auto *item = stage.find(meter)->findChild<QQuickItem *>(QLatin1String(button));
        ASSERT_TRUE(item->isVisible());
        QTest::mouseClick(&stage.window, Qt::LeftButton, {}, item->mapToScene(item->boundingRect().center()).toPoint());
        stage.picture();
    }

    ViewStage stage;
    QuotaState &quotas = *stage.app.quotas();
    const QByteArray column = "Item { width: 200; height: 200; ProviderQuotaStack { objectName: 'stack' } }";
};

} // namespace

TEST_F(UsageStrip, opensUnderThePointerAndStaysInTheRoomThatItIsGiven)
{
    stage.show(column);
    QTest::mouseMove(&stage.window, {190, 190});
    QQuickItem &stack = *stage.find("stack");
    EXPECT_FALSE(stack.isVisible());
    const auto room = [this](bool showWindows) {
        return UsageStripLayout::height(quotas.providerQuotas(), {}, {.showWindows = showWindows});
    };

    publish({{.provider = Codex, .windows = {{u"Week"_s, 104}, {u"5h"_s, 0}}},
             {.provider = Claude, .windows = {{u"5h"_s, 71}, {u"Week"_s, 30}}},
             {.provider = Cursor, .windows = {{u"Cycle"_s, 100}}},
             {.provider = Grok, .windows = {{u"Week"_s, 31.5}, {u"On-demand"_s, 2}}}});
    ASSERT_TRUE(waitUntil([&] { return stage.picture(), stage.find("meter-codex")->height() == 12; }));
    EXPECT_LT(stage.find("meter-grok")->y(), stage.find("meter-claude")->y());
    EXPECT_LE(stack.height(), room(false));
    stage.savePicture(u"usage-rest"_s);

    QTest::mouseMove(&stage.window, stage.centreOf("refreshUsage"));
    EXPECT_TRUE(waitUntil([&] { return stage.picture(), stage.find("meter-codex")->height() == 24; }));
    EXPECT_LE(stack.height(), room(true));
    stage.savePicture(u"usage-hovered"_s);

    stack.parentItem()->setVisible(false);
    EXPECT_FALSE(quotas.usageWindowsHovered());
}

TEST_F(UsageStrip, offersWhatMayMendEachFailure)
{
    auto &opener = stage.platform.use<FakeOpener>(stage.platform.opener);
    stage.show(column);
    publish({{.provider = Codex, .error = u"Codex: not logged in — run `codex login`"_s},
             {.provider = Claude, .error = u"Claude: CLI usage unavailable — Retry; check `/usage` in Claude Code"_s},
             {.provider = Cursor, .error = u"Cursor: session rejected — re-auth at https://cursor.com/dashboard"_s},
             {.provider = Grok, .error = u""_s}});
    stage.savePicture(u"usage-failing"_s);

    click("meter-codex", "copy");
    EXPECT_TRUE(stage.app.activity()->statusMessage().startsWith("Copied `codex login`"_L1));
    click("meter-cursor", "account");
    EXPECT_EQ(opener.opened, QList{QUrl(u"https://cursor.com/dashboard"_s)});
    QThreadPool::globalInstance()->waitForDone();

    click("meter-grok", "hide");
    EXPECT_EQ(BrillhavenSettings::hiddenQuotaProviders(), std::set{Grok});
    stage.click("hiddenFold");
    stage.savePicture(u"usage-hidden"_s);
    stage.click("show-grok");
    EXPECT_TRUE(BrillhavenSettings::hiddenQuotaProviders().empty());
}
