#include "Platform/Linux/SystemPower.h"

#include "DesktopTest.h"
#include "Platform/TestBusService.h"

#include <QtDBus/QDBusConnectionInterface>

using namespace Qt::StringLiterals;
using SystemPowerTest = DesktopTest;

TEST_F(SystemPowerTest, wakesWhenTheLoginManagerSaysThatSleepIsOver)
{
    const QString name = u"org.freedesktop.login1"_s;
    TestBusService loginManager(name);
    const SystemPower power(QDBusConnection::sessionBus());
    int wakes = 0;
    QObject::connect(&power, &Power::didWake, [&] { ++wakes; });
    // Once this is answered, the bus has also registered the program's interest in the signal.
    ASSERT_TRUE(QDBusConnection::sessionBus().interface()->isServiceRegistered(name).value());

    for (const bool isFallingAsleep : {true, false, false})
        loginManager.announce(name + u".Manager"_s, u"PrepareForSleep"_s, {isFallingAsleep});
    ASSERT_TRUE(waitUntil([&] { return wakes >= 2; }));
    EXPECT_EQ(wakes, 2);
}
