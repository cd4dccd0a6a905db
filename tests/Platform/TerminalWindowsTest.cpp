#include "Platform/Linux/Terminals/LinuxTerminals.h"

#include "Platform/Linux/Desktop/DesktopPasteboard.h"
#include "Platform/Linux/Terminals/KeyRoad.h"
#include "Platform/Linux/Terminals/LineSender.h"
#include "Platform/Linux/X11/X11Windows.h"
#include "Platform/Linux/X11/XKeys.h"

#include "DesktopTest.h"
#include "Platform/TestTerminal.h"
#include "TestPlatform.h"

#include <QtConcurrentRun>

using namespace Qt::StringLiterals;

namespace {

/// Qt has no display in these tests, so what would be put back is only noted.
struct NotingPasteboard : DesktopPasteboard
{
    QMap<Board, QList<Item>> written;

    bool write(const QList<Item> &items, Board board) override
    {
        written[board] = items;
        return true;
    }
};

/// Two xterms with one title, and the wrong one in front.
struct TerminalWindowsTest : DesktopTest
{
    void SetUp() override
    {
        DesktopTest::SetUp();
        if (IsSkipped())
            return;
        platform.use<X11Windows>(platform.windows, 1);
        platform.use<XKeys>(platform.keys, std::make_shared<XConnection>(), *platform.clock);
        for (auto *xterm : {&agent, &neighbour}) {
            xterm->emplace(platform.folders.home + (xterm == &agent ? u"/agent"_s : u"/neighbour"_s));
            ASSERT_TRUE(waitUntil([&] {
                return terminals.listening({(*xterm)->pid()}) == Listening::Yes && windowOf(**xterm) != 0
                    && platform.windows->active() == windowOf(**xterm);
            }));
        }
    }

    WindowId windowOf(const TestXterm &xterm) const
    {
        for (const DesktopWindow &window : platform.windows->all()) {
            if (window.ownerPid == xterm.process.processId())
                return window.id;
        }
        return 0;
    }

    bool isAgentOnScreen() const
    {
        return std::ranges::count(platform.windows->onScreen(), windowOf(*agent), &DesktopWindow::id) > 0;
    }

    TerminalDelivery sendByKeys(const std::function<void()> &beforeReturn = [] {}, TerminalKey end = TerminalKey::Return)
    {
        const auto sending = QtConcurrent::run([&] {
            const TerminalSeat seat = *TerminalSeat::of({agent->pid()});
            KeyRoad road(seat, platform, {});
            return LineSender(seat, {"fix it", end}, [&] { return beforeReturn(), true; }, {}).sendBy(road);
        });
        while (!waitUntil([&] { return sending.isFinished(); })) {}
        return sending.result();
    }

    TestPlatform platform;
    NotingPasteboard &pasteboard = platform.use<NotingPasteboard>(platform.pasteboard);
    LinuxTerminals terminals{platform};
    std::optional<TestXterm> agent, neighbour;
};

} // namespace

TEST_F(TerminalWindowsTest, aMinimisedWindowComesToTheFrontAndKeepsItsTitle)
{
    QProcess::execute(u"xdotool"_s, {u"windowminimize"_s, u"--sync"_s, QString::number(windowOf(*agent))});

    const TerminalFront front = wait(terminals.bringToFront({agent->pid()}, Terminals::Reach::Anywhere));
    EXPECT_TRUE(front.isInFront && front.isTabShown);
    EXPECT_EQ(platform.windows->active(), windowOf(*agent));
    EXPECT_EQ(front.title, u"agent"_s);
}

TEST_F(TerminalWindowsTest, whoGetsAnOrderLeavesTheUserHisKeysAndHisWindowInFront)
{
    EXPECT_TRUE(wait(terminals.bringToFront({agent->pid()}, Terminals::Reach::Screen)).isInFront);
    EXPECT_EQ(platform.windows->active(), windowOf(*neighbour));
    EXPECT_EQ(platform.windows->onScreen().value(0).id, windowOf(*neighbour));
}

TEST_F(TerminalWindowsTest, keysReachOnlyTheAgentAndTheClipboardComesBack)
{
    const QByteArray picture(3'000'000, 'p'); // large enough to come in pieces
    ASSERT_TRUE(Files::replace(platform.folders.home + u"/picture"_s, picture));
    QProcess owner;
    owner.start(u"xclip"_s, {u"-quiet"_s, u"-selection"_s, u"clipboard"_s, u"-t"_s, u"image/png"_s, platform.folders.home + u"/picture"_s});
    const QList<Pasteboard::Item> before{{{{u"image/png"_s, picture}}}};
    ASSERT_TRUE(waitUntil([&] { return pasteboard.items(Pasteboard::Board::General) == before; }));
    int heard = 0;
    QObject::connect(platform.keys.get(), &Keys::keyEvent, [&] { ++heard; });

    const TerminalDelivery delivery = sendByKeys();
    EXPECT_EQ(delivery.outcome, TerminalDelivery::Sent) << delivery.reason.toStdString();
    EXPECT_TRUE(waitUntil([&] { return agent->got() == "fix it\r"; }));
    EXPECT_EQ(neighbour->got(), ""_ba);
    EXPECT_TRUE(pasteboard.written[Pasteboard::Board::General] == before);
    EXPECT_EQ(heard, 0) << "our own keys are no hotkeys";
    owner.waitForFinished(1000);
}

TEST_F(TerminalWindowsTest, noMenuOfXtermTakesAReturnThatMustNotChoose)
{
    EXPECT_EQ(sendByKeys([] {}, TerminalKey::AltReturn).outcome, TerminalDelivery::NotSubmitted);
    EXPECT_EQ(agent->got(), "fix it"_ba);
}

TEST_F(TerminalWindowsTest, whoWritesElsewhereKeepsHisLettersAndTheOrderArrives)
{
    const TerminalDelivery delivery = sendByKeys([] { QProcess::execute(u"xdotool"_s, {u"key"_s, u"a"_s}); });
    EXPECT_EQ(delivery.outcome, TerminalDelivery::Sent) << delivery.reason.toStdString();
    EXPECT_TRUE(waitUntil([&] { return agent->got() == "fix it\r" && neighbour->got() == "a"; }));
}

TEST_F(TerminalWindowsTest, whoIsOnAnotherWorkspaceIsTakenBackThereAfterTheOrder)
{
    const QString toTheOther = u"xdotool set_num_desktops 2 set_desktop_for_window %1 $((1 - $(xdotool get_desktop)))"_s;
    QProcess::execute(u"sh"_s, {u"-c"_s, toTheOther.arg(windowOf(*agent))});
    ASSERT_TRUE(waitUntil([&] { return !isAgentOnScreen(); }));

    const TerminalDelivery delivery = sendByKeys();
    EXPECT_EQ(delivery.outcome, TerminalDelivery::Sent) << delivery.reason.toStdString();
    EXPECT_TRUE(waitUntil([&] { return agent->got() == "fix it\r"; }));
    EXPECT_TRUE(waitUntil([&] { return !isAgentOnScreen() && platform.windows->active() == windowOf(*neighbour); }));
}

TEST_F(TerminalWindowsTest, noReturnFollowsWhatTheUserTypesThere)
{
    const auto typesThere = [this] {
        QProcess::execute(u"xdotool"_s, {u"windowactivate"_s, u"--sync"_s, QString::number(windowOf(*agent)), u"key"_s, u"a"_s});
    };
    EXPECT_EQ(sendByKeys(typesThere).outcome, TerminalDelivery::NotSubmitted);
    EXPECT_TRUE(waitUntil([&] { return agent->got() == "fix ita"; }));
}
