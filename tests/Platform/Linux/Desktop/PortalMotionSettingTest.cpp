#include "Platform/Linux/Desktop/PortalMotionSetting.h"

#include "Platform/Facilities/ReducedMotion.h"

#include "DesktopTest.h"
#include "Platform/TestBusService.h"

using namespace Qt::StringLiterals;
using PortalMotionSettingTest = DesktopTest;

namespace {

QVariant wrapped(const QVariant &value)
{
    return QVariant::fromValue(QDBusVariant(value));
}

struct PortalWithoutAnimations : TestBusService
{
    PortalWithoutAnimations() : TestBusService(u"org.freedesktop.portal.Desktop"_s, u"/org/freedesktop/portal/desktop"_s) {}
    QDBusMessage answer(const QDBusMessage &call) override { return call.createReply(wrapped(wrapped(false))); }
};

} // namespace

TEST_F(PortalMotionSettingTest, readsTheSwitchAndFollowsIt)
{
    std::optional<PortalWithoutAnimations> portal(std::in_place);
    ReducedMotion motion;
    QList<bool> told;
    QObject::connect(&motion, &ReducedMotion::isOnChanged, [&] { told << motion.isOn(); });
    new PortalMotionSetting(motion, QDBusConnection::sessionBus());
    ASSERT_TRUE(waitUntil([&] { return motion.isOn(); }));

    for (const auto &[key, value] : {std::pair(u"cursor-blink"_s, false), std::pair(u"enable-animations"_s, true)}) {
        portal->announce(u"org.freedesktop.portal.Settings"_s, u"SettingChanged"_s,
                        {u"org.gnome.desktop.interface"_s, key, wrapped(value)});
    }
    ASSERT_TRUE(waitUntil([&] { return !motion.isOn(); }));
    EXPECT_EQ(told, QList({true, false}));

    portal.reset();
    portal.emplace(); // a portal that starts later than the program
    EXPECT_TRUE(waitUntil([&] { return motion.isOn(); }));
}
