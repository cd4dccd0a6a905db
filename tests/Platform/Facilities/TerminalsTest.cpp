#include "Platform/Linux/Terminals/LinuxTerminals.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Linux/LinuxProcesses.h"
#include "Platform/Linux/Terminals/TerminalStart.h"

#include "FakeWindows.h"
#include "Platform/TestTerminal.h"
#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

#include <QDir>
#include <QScopeGuard>
#include <QTimer>

#include <csignal>

// Each in a process of its own: it stops programs.

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

using enum TerminalDelivery::Outcome;

namespace {

struct TerminalsTest : testing::Test
{
    bool comesTo(const Recorder &agent, Listening state) const
    {
        return waitUntil([&] { return agent.pid() > 0 && terminals.listening({agent.pid()}) == state; });
    }
    void startIn(const TestTerminal &terminal, const Recorder &agent, const QString &program = u"cat"_s) const
    {
        terminal.type(u"sh -c "_s + ShellWord::quoted(agent.script(program)) + u'\n');
    }

    TestPlatform platform;
    const QString home = platform.folders.home;
    const QStringList shell{u"bash"_s, u"--norc"_s, u"-i"_s};
    LinuxTerminals terminals{platform};
};

} // namespace

TEST(Terminals, aLineHoldsNothingThatCouldEndIt)
{
    EXPECT_EQ(Terminals::oneLine(u"\n a\r\nb\u2028c ⏎ d\x1b[201~\r\x03\u009b\te\n"_s), u"a ⏎ b ⏎ c  d [201~ ⏎    e"_s);
    EXPECT_EQ(Terminals::asPaste(u"\n a\r\nb\u2028c ⏎ d\x1b[201~\r\x03\u009b\te\n"_s), u"a\nb\nc  d [201~\n   e"_s);
    EXPECT_FALSE(Terminals::oneLine(QChar(0xd83d) + u"a\nb"_s).contains(u'\n')) << "after half a character";
}

TEST_F(TerminalsTest, aLongLineArrivesWholeAndOnce)
{
    const TestTerminal terminal(home, shell);
    const Recorder agent{home + u"/agent"_s};
    startIn(terminal, agent);
    ASSERT_TRUE(comesTo(agent, Listening::Yes));

    const quint64 start = LinuxProcesses().status(agent.pid()).value().startTicks;
    EXPECT_EQ(wait(terminals.sendLine({agent.pid(), start - 1}, u"for the one before"_s)).outcome, NotSent);

    const QString text = u"-é $(id) `id` 'x' "_s.repeated(1000) + u'.';
    const TerminalDelivery delivery = wait(terminals.sendLine({agent.pid(), start}, text + u"\nend"_s));
    EXPECT_EQ(delivery.outcome, Sent) << delivery.reason.toStdString();
    EXPECT_TRUE(waitUntil([&] { return agent.got() == "\x1b[200~" + text.toUtf8() + " ⏎ end\x1b[201~\r"; }));
}

TEST_F(TerminalsTest, returnIsHeldBackWhenTheCallerSaysSo)
{
    const TestTerminal terminal(home, shell);
    const Recorder agent{home + u"/agent"_s};
    startIn(terminal, agent);
    ASSERT_TRUE(comesTo(agent, Listening::Yes));

    const auto no = []() -> QCoro::Task<bool> { co_return false; };
    EXPECT_EQ(wait(terminals.sendLine({agent.pid()}, u"go"_s, no)).outcome, NotSubmitted);
    EXPECT_EQ(agent.got(), "\x1b[200~go\x1b[201~"_ba);
    EXPECT_EQ(wait(terminals.sendLine({agent.pid()}, u"on"_s, {}, {}, TerminalKey::AltReturn)).outcome, Sent);
    EXPECT_TRUE(waitUntil([&] { return agent.got().endsWith("\x1b[200~on\x1b[201~\x1b[13;3u"); }));
    EXPECT_EQ(wait(terminals.press({agent.pid()}, TerminalKey::Escape)).outcome, Sent);
    EXPECT_TRUE(waitUntil([&] { return agent.got().endsWith("13;3u\x1b"); }));
}

TEST_F(TerminalsTest, theShellNeverRunsWhatWasMeantForAnAgent)
{
    const struct
    {
        QString name, program;
        int signal;
        Listening state;
        TerminalDelivery::Outcome outcome;
    } cases[] = {
        {u"suspended"_s, u"cat"_s, SIGSTOP, Listening::Suspended, NotSent},
        {u"ended"_s, u"cat"_s, SIGKILL, Listening::Ended, NotSent},
        {u"became a shell"_s, u"bash --norc"_s, 0, Listening::Shell, NotSent},
        {u"starting"_s, u"sh -c 'stty icanon; exec cat'"_s, 0, Listening::NotReady, NotSent},
        {u"not reading"_s, u"sleep 600"_s, 0, Listening::Yes, NotSent},
        {u"dies in the middle"_s, u"dd bs=12 count=1"_s, 0, Listening::Yes, NotSubmitted},
    };
    const QString order = u"please; touch ran\ntouch ran\n"_s + QString(4000, u'.'); // too long to be read at once
    for (const auto &[name, program, signal, state, outcome] : cases) {
        SCOPED_TRACE(name.toStdString());
        const TestTerminal terminal(home, shell);
        const Recorder agent{home + u'/' + name};
        startIn(terminal, agent, program);
        ASSERT_TRUE(waitUntil([&] { return agent.pid() > 0; }));
        ::kill(agent.pid(), signal);
        ASSERT_TRUE(comesTo(agent, state));

        EXPECT_EQ(wait(terminals.sendLine({agent.pid()}, order)).outcome, outcome);

        if (terminals.listening({agent.pid()}) != Listening::Ended)
            ::kill(agent.pid(), SIGKILL);
        ASSERT_TRUE(comesTo(agent, Listening::Ended));
        // Text that was not sent must not even stand at the prompt.
        const QString done = agent.place + u".done"_s;
        terminal.type((outcome == NotSent ? u"\ntouch "_s : u"\x15touch "_s) + ShellWord::quoted(done) + u'\n');
        EXPECT_TRUE(waitUntil([&] { return QFile::exists(done); }));
        EXPECT_FALSE(QFile::remove(home + u"/ran"_s));
    }
}

TEST_F(TerminalsTest, inTmuxTheSynchronisedNeighbourGetsNothing)
{
    const auto tmux = [&](const QStringList &arguments) {
        return ChildProcess::runBlocking(
            {ChildProcess::find(u"tmux"_s), QStringList{u"-S"_s, home + u"/a,b"_s, u"-f"_s, u"/dev/null"_s} + arguments});
    };
    const auto end = qScopeGuard([&] { std::ignore = tmux({u"kill-server"_s}); });
    const Recorder agent{home + u"/agent"_s}, neighbour{home + u"/neighbour"_s};
    ASSERT_TRUE(tmux({u"new-session"_s, u"-d"_s, u"sh"_s, u"-c"_s, agent.script(), u";"_s, u"copy-mode"_s, u";"_s,
                      u"split-window"_s, u"sh"_s, u"-c"_s, neighbour.script(), u";"_s, u"set"_s, u"-w"_s,
                      u"synchronize-panes"_s, u"on"_s}));
    ASSERT_TRUE(comesTo(agent, Listening::Yes) && comesTo(neighbour, Listening::Yes));

    const QDateTime sentAt = QDateTime::currentDateTime().addSecs(-1);
    const TerminalDelivery delivery = wait(terminals.sendLine({agent.pid()}, u"-t #{pane_id}; go"_s));
    EXPECT_EQ(delivery.outcome, Sent) << delivery.reason.toStdString();
    EXPECT_EQ(delivery.road, TerminalDelivery::Road::Tmux);
    EXPECT_TRUE(waitUntil([&] { return agent.got() == "-t #{pane_id}; go\r"; }));
    EXPECT_EQ(neighbour.got(), ""_ba);
    EXPECT_GE(terminals.untouchedSince({agent.pid()}), sentAt);

    const auto current = [&] { return tmux({u"display"_s, u"-p"_s, u"#{pane_id}"_s})->output; };
    wait(terminals.bringToFront({agent.pid()}, Terminals::Reach::Screen));
    EXPECT_EQ(current(), "%1\n"_ba) << "the user may be writing there";
    ASSERT_TRUE(tmux({u"select-pane"_s, u"-t"_s, u"%0"_s, u"-T"_s, u"[ ! ] Action Required"_s}));
    const TerminalFront front = wait(terminals.bringToFront({agent.pid()}, Terminals::Reach::Anywhere));
    EXPECT_EQ(front.window, 0U) << "no client shows it";
    EXPECT_EQ(front.tabTitle, u"[ ! ] Action Required"_s);
    EXPECT_EQ(terminals.paneTitle({agent.pid()}), front.tabTitle);
    EXPECT_EQ(current(), "%0\n"_ba);
}

TEST_F(TerminalsTest, anAgentInScreenComesForwardInTheWindowThatShowsItAndGetsWhatIsTyped)
{
    ASSERT_TRUE(QFile::setPermissions(home, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner));
    const TestVariable place("SCREENDIR", home.toUtf8()), window("WINDOWID", "7");
    const TestTerminal terminal(home, shell);
    const Recorder agent{home + u"/agent"_s};
    terminal.type(u"TERM=xterm screen -c /dev/null sh -c "_s + ShellWord::quoted(agent.script()) + u'\n');
    ASSERT_TRUE(comesTo(agent, Listening::Yes));
    const auto end = qScopeGuard([&] { ::kill(agent.pid(), SIGKILL); });

    const int host = int(QCoreApplication::applicationPid());
    platform.use<FakeWindows>(platform.windows).windows = {{.id = 8, .ownerPid = host}, {.id = 7, .ownerPid = host}};
    EXPECT_EQ(wait(terminals.bringToFront({agent.pid()}, Terminals::Reach::Anywhere)).window, 7U);

    platform.processes = std::make_unique<LinuxProcesses>();
    const auto tellScreen = [](const QStringList &command) {
        const auto told = ChildProcess::runBlocking(
            {.program = ChildProcess::find(u"screen"_s), .arguments = command, .limit = patience});
        EXPECT_TRUE(told && told->exitCode == 0);
    };
    const auto dictate = [&](WindowId place, const QString &words) {
        terminals.endScrolling({.id = place, .ownerPid = host});
        tellScreen({u"-Q"_s, u"number"_s}); // `screen` answers once it has done all that it was told before
        terminal.type(words);
        EXPECT_TRUE(waitUntil([&] { return agent.got().endsWith(words.toUtf8()); })) << agent.got().toStdString();
    };
    const auto scrollUp = [&] { tellScreen({u"-X"_s, u"copy"_s}); };
    scrollUp();
    dictate(7, u"close it"_s);
    dictate(7, u", now"_s);
    EXPECT_EQ(agent.got(), "close it, now"_ba);

    const TestVariable otherWindow("WINDOWID", "8");
    const TestTerminal other(home, shell);
    other.type(u"TERM=xterm screen -x\n"_s);
    ASSERT_TRUE(waitUntil([&] {
        other.type(u"!"_s);
        return agent.got().endsWith('!');
    }));
    other.type(u"?"_s); // arrives after the last "!": one that came later would end the scrolling
    ASSERT_TRUE(waitUntil([&] { return agent.got().endsWith('?'); }));
    for (const WindowId place : {7, 8}) {
        scrollUp(); // in both terminals
        dictate(place, u"hello %1"_s.arg(place));
    }
}

TEST_F(TerminalsTest, aWindowHoldsThePanesThatItsTmuxShows)
{
    const QString tmux = u"tmux -S %1 -f /dev/null "_s.arg(ShellWord::quoted(home + u"/socket"_s));
    const auto order = [&](const QString &what) {
        return ChildProcess::runBlocking({u"/bin/sh"_s, {u"-c"_s, tmux + what}})->output;
    };
    const auto end = qScopeGuard([&] { order(u"kill-server"_s); });
    const TestTerminal terminal(home, shell);
    const Recorder behind{home + u"/behind"_s}, beside{home + u"/beside"_s}, active{home + u"/active"_s};
    terminal.type(u"TERM=xterm WINDOWID=7 %1 new sh -c %2 \\; neww sh -c %3 \\; splitw sh -c %4\n"_s.arg(
        tmux, ShellWord::quoted(behind.script()), ShellWord::quoted(beside.script()),
        ShellWord::quoted(active.script())));
    for (const Recorder *agent : {&behind, &beside, &active}) {
        ASSERT_TRUE(comesTo(*agent, Listening::Yes));
        // A program that has just started has its name a moment before its variables.
        const QString variables = u"/proc/%1/environ"_s.arg(agent->pid());
        ASSERT_TRUE(waitUntil([&] { return !Files::read(variables).value_or(QByteArray()).isEmpty(); }));
    }

    const int host = int(QCoreApplication::applicationPid());
    const DesktopWindow window{.id = 7, .ownerPid = host}, sibling{.id = 8, .ownerPid = host};
    platform.use<FakeWindows>(platform.windows).windows = {window, sibling};
    EXPECT_EQ(terminals.placeIn(window, {active.pid()}), TerminalPlace::ActivePane);
    EXPECT_EQ(terminals.placeIn(window, {beside.pid()}), TerminalPlace::InWindow);
    EXPECT_EQ(terminals.placeIn(window, {behind.pid()}), TerminalPlace::Elsewhere);
    EXPECT_EQ(terminals.placeIn(sibling, {active.pid()}), TerminalPlace::Elsewhere);

    platform.processes = std::make_unique<LinuxProcesses>();
    order(u"copy-mode -t %1 \\; copy-mode -t %2"_s);
    terminals.endScrolling(window);
    EXPECT_EQ(order(u"display -p -t %1 '#{pane_in_mode}' \\; display -p -t %2 '#{pane_in_mode}'"_s), "1\n0\n"_ba);
    order(u"copy-mode -t %2"_s);
    terminals.endScrolling(sibling);
    EXPECT_EQ(order(u"display -p -t %2 '#{pane_in_mode}'"_s), "1\n"_ba) << "he reads there";
}

TEST_F(TerminalsTest, aPromptForAPasswordReadsUnseenInItsWindow)
{
    platform.processes = std::make_unique<LinuxProcesses>();
    const int host = int(QCoreApplication::applicationPid());
    const DesktopWindow window{.id = 7, .ownerPid = host}, sibling{.id = 8, .ownerPid = host};
    platform.use<FakeWindows>(platform.windows).windows = {window, sibling};
    const TestVariable place("WINDOWID", "7");
    const TestTerminal one(home, shell), other(home, shell);
    EXPECT_FALSE(terminals.readsUnseen(window));
    one.type(u"sh -c 'stty -echo; exec cat'\n"_s);
    EXPECT_TRUE(waitUntil([&] { return terminals.readsUnseen(window); }));
    EXPECT_FALSE(terminals.readsUnseen(sibling));
    one.type(u"\x03"_s);
    EXPECT_TRUE(waitUntil([&] { return !terminals.readsUnseen(window); }));
}

TEST_F(TerminalsTest, aNewTerminalRunsTheLineInAnAwkwardFolder)
{
    // Like Konsole, it lets variables in its arguments expand.
    const QString konsole = home + u"/konsole"_s;
    ASSERT_TRUE(Files::replace(konsole, "#!/bin/sh\nshift; eval \"$*\"\n"));
    QFile::setPermissions(konsole, QFile::ReadOwner | QFile::ExeOwner);
    const TestVariable wished("TERMINAL", konsole.toUtf8()), userShell("SHELL", "/bin/bash"), itsHome("HOME", home.toUtf8());
    const QString folder = home + u"/-it's \"$HOME\" `id` \\\n\x1b[2J"_s;
    ASSERT_TRUE(QDir().mkpath(folder));

    const auto started = TerminalStart::run(TerminalStart::asIfTyped(folder, uR"(exec printf %s 'a$b\c!' >out)"_s));
    ASSERT_TRUE(started);
    EXPECT_TRUE(started->waitForProcess([] { return false; }));
    EXPECT_TRUE(waitUntil([&] { return Files::read(folder + u"/out"_s) == "a$b\\c!"; }));
}

TEST_F(TerminalsTest, whoeverStopsWhileAWindowOpensHasNothingRunInIt)
{
    const QString slow = home + u"/konsole"_s, begun = home + u"/begun"_s, go = home + u"/go"_s, end = home + u"/end"_s,
                  ran = home + u"/ran"_s;
    const auto script = u"#!/bin/sh\nshift; touch %1; until [ -e %2 ]; do sleep 0.05; done; \"$@\"; touch %3\n"_s.arg(begun, go, end);
    ASSERT_TRUE(Files::replace(slow, script.toUtf8()));
    QFile::setPermissions(slow, QFile::ReadOwner | QFile::ExeOwner);
    const TestVariable wished("TERMINAL", slow.toUtf8()), itsHome("HOME", home.toUtf8());

    std::stop_source stop;
    auto opening = terminals.open({}, "touch "_L1 + ran, stop.get_token());
    ASSERT_TRUE(waitUntil([&] { return QFile::exists(begun); }));
    stop.request_stop();
    const Terminals::Opened opened = wait(std::move(opening));
    ASSERT_FALSE(opened);
    EXPECT_EQ(opened.error(), TerminalNotOpened::DidNotStart);
    ASSERT_TRUE(Files::replace(go, {}));
    ASSERT_TRUE(waitUntil([&] { return QFile::exists(end); }));
    EXPECT_FALSE(QFile::exists(ran));
}
