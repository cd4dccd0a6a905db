#include "Platform/Linux/Desktop/TrayPanel.h"

#include "DesktopTest.h"
#include "Platform/TestBusService.h"

#include <QtDBus/QDBusVariant>

using namespace Qt::StringLiterals;
using TrayPanelTest = DesktopTest;

namespace {

struct HangingPanel : TestBusService
{
    HangingPanel() : TestBusService(u"org.kde.StatusNotifierWatcher"_s, u"/StatusNotifierWatcher"_s) {}
    bool handleMessage(const QDBusMessage &call, const QDBusConnection &bus) override
    {
        reply = [call, bus] { bus.send(call.createReply(QVariant::fromValue(QDBusVariant(true)))); };
        return true;
    }

    std::function<void()> reply;
};

} // namespace

TEST_F(TrayPanelTest, isReadyOnceItAnswers)
{
    HangingPanel panel;
    TrayPanel asked(nullptr);
    bool isReady = false;
    QObject::connect(&asked, &TrayPanel::ready, [&] { isReady = true; });
    ASSERT_TRUE(waitUntil([&] { return bool(panel.reply); }));
    EXPECT_FALSE(isReady);
    panel.reply();
    EXPECT_TRUE(waitUntil([&] { return isReady; }));
}
