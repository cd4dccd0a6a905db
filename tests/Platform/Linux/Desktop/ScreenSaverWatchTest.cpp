#include "Platform/Linux/Desktop/ScreenSaverWatch.h"

#include "Platform/Facilities/ScreenLock.h"

#include "DesktopTest.h"
#include "Platform/TestBusService.h"

using namespace Qt::StringLiterals;
using ScreenSaverWatchTest = DesktopTest;

namespace {

struct ActiveScreenSaver : TestBusService
{
    using TestBusService::TestBusService;
    QDBusMessage answer(const QDBusMessage &call) override { return call.createReply(true); }
};

} // namespace

TEST_F(ScreenSaverWatchTest, aScreenIsLockedFromTheStartOrByASignalUntilItsLockerEnds)
{
    for (const auto &[name, path] : {std::pair(u"org.gnome.ScreenSaver"_s, QString()),
                                     std::pair(u"org.freedesktop.ScreenSaver"_s, u"/ScreenSaver"_s)}) {
        const QString announcedAt = path;
        ActiveScreenSaver screenSaver(name);
        auto twin = std::make_unique<TestBusService>(name + u".Twin"_s, announcedAt);
        ScreenLock lock;
        new ScreenSaverWatch(lock, QDBusConnection::sessionBus());
        EXPECT_TRUE(waitUntil([&] { return lock.isOn(); })) << name.toStdString();
        for (const bool isActive : {false, true}) {
            twin->announce(name, u"ActiveChanged"_s, {isActive});
            EXPECT_TRUE(waitUntil([&] { return lock.isOn() == isActive; })) << name.toStdString();
        }
        twin.reset();
        EXPECT_TRUE(waitUntil([&] { return !lock.isOn(); })) << "killed: " << name.toStdString();
    }
}
