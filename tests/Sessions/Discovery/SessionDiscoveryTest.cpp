#include "Sessions/Discovery/SessionDiscovery.h"

#include "Platform/Linux/LinuxProcesses.h"
#include "Platform/Linux/SystemClock.h"

#include "Home/GeneratedHome.h"
#include "Support.h"
#include "TestScan.h"

#include <QDir>
#include <QDirIterator>
#include <QtConcurrentRun>

#include <csignal>

#include <sys/stat.h>
#include <sys/wait.h>

// Each in a process of its own: it kills programs.

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Tool = MadeUpSession::Tool;

struct SessionDiscoveryTest : testing::Test, TestScan
{
    GeneratedHome generated{home};
    SessionDiscovery discovery{platform, environment};

    QStringList transcripts() const
    {
        QStringList paths;
        for (QDirIterator file(home, {u"*.jsonl"_s}, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories); file.hasNext();)
            paths << file.next();
        return paths;
    }
};

TEST_F(SessionDiscoveryTest, givesTheNewestOfEachScope)
{
    QStringList ids;
    for (int number = 0; number < 70; ++number) {
        // Two sessions in each folder, and two at each time.
        const QString id = QString::number(100 + number);
        generated.add({.id = id, .folder = u"/srv/shop%1"_s.arg(number % 35), .lastActive = ago(number / 2 * 20s)});
        ids << u"claude:"_s + id;
    }
    const auto idsOf = [&](ScanScope scope) {
        QStringList found;
        for (const AgentSession &card : discovery.scan(scope))
            found << card.id;
        return found;
    };
    EXPECT_EQ(idsOf(ScanScope::Live), ids.first(32));

    platform.time().advance(1200s);
    EXPECT_EQ(idsOf(ScanScope::Live), ids.first(2));
    QStringList older = idsOf(ScanScope::Lookup);
    older.sort();
    EXPECT_EQ(older, ids.first(60));
}

TEST_F(SessionDiscoveryTest, recordsAndLogsItsWork)
{
    processes.running = {{10, {u"/bin/codex"_s, {}, u"/srv/shop"_s}}, {11, {u"/bin/sh"_s}}, {12, {u"/bin/ssh"_s}}};
    testing::internal::CaptureStdout();
    discovery.scan(ScanScope::Lookup);
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "[SessionDiscovery] scope=lookup ms=0 pids=3 interesting=1 skipped=2 cacheReuse=0 pathRebuilds=1 "
              "fullSkip=0 new=3 dead=0 sessions=1 pathHits=1 argScans=0 ps=0\n");
    EXPECT_EQ(discovery.lastScanMetrics().at, platform.clock->now());

    processes.running[13] = processes.running[10];
    EXPECT_EQ(discovery.scan(ScanScope::Live).size(), 1);
    EXPECT_EQ(discovery.scan(ScanScope::Live, Force::Yes).size(), 2);
}

TEST_F(SessionDiscoveryTest, readsNoTranscriptAgainThatLooksUnchanged)
{
    generated.fill({.sessions = 150, .now = ago(0s)});
    const QList<AgentSession> first = discovery.scan(ScanScope::Lookup);
    ASSERT_EQ(first.size(), 60);
    for (const QString &path : transcripts()) {
        const FileStamp stamp = FileStamp::of(path).value();
        GeneratedHome::write(path, QByteArray(stamp.size, ' '), stamp.mtime());
    }
    EXPECT_EQ(discovery.scan(ScanScope::Lookup), first);
}

TEST_F(SessionDiscoveryTest, outlastsEveryKindOfDamage)
{
    generated.fill({.sessions = 66, .span = 10min, .now = ago(0s)});
    const std::function<void(const QString &)> damages[] = {
        [](const QString &path) { QFile::resize(path, QFileInfo(path).size() - 7); },
        [](const QString &path) { QFile::resize(path, 200'000'000); }, // one line of NUL bytes
        [](const QString &path) { GeneratedHome::write(path, "\xA9\xFF{\"type\":[[[\n\"\xC3"); },
        [](const QString &path) { QFile::setPermissions(path, {}); },
        [](const QString &path) { QFile::remove(path); QFile::link(path, path); },
        [](const QString &path) { QFile::remove(path); QFile::link(QFileInfo(path).path(), path); },
        [](const QString &path) { QFile::remove(path); mkfifo(QFile::encodeName(path).constData(), 0600); },
    };
    size_t number = 0;
    for (const QString &path : transcripts())
        damages[number++ % std::size(damages)](path);
    write(u".local/share/opencode/opencode.db"_s, QByteArray(8192, 'x'));
    const MadeUpSession whole{.id = u"whole"_s, .folder = generated.addProject(u"shop"_s), .lastActive = ago(0s)};
    generated.add(whole);
    const QString huge = generated.add({.id = u"huge"_s, .folder = u"/srv/huge"_s, .lastActive = ago(0s)});
    damages[1](huge);

    const QList<AgentSession> cards = discovery.scan(ScanScope::Lookup);
    const auto card = [&](const QString &id) { return cards.value(std::ranges::find(cards, id, &AgentSession::id) - cards.begin()); };
    EXPECT_TRUE(card(u"claude:whole"_s).recentMessages.contains(SessionChatMessage{.text = whole.answer}));
    EXPECT_EQ(card(u"claude:huge"_s).transcriptPath, huge);
}

TEST_F(SessionDiscoveryTest, scansThatFillTheCallersPoolAgree)
{
    generated.fill({.sessions = 22, .now = ago(0s)});
    QList<QFuture<QList<AgentSession>>> scans;
    for (int number = 0; number <= QThreadPool::globalInstance()->maxThreadCount(); ++number)
        scans << QtConcurrent::run([this] { return discovery.scan(ScanScope::Lookup, Force::Yes); });
    for (const auto &scan : scans)
        EXPECT_EQ(scan.result(), scans.first().result());
}

TEST(SessionDiscovery, findsTheFilesOfAnAgentWhoseOwnShellPutsThemElsewhere)
{
    const struct { Tool tool; QString usual, variable; } cases[] = {
        {Tool::ClaudeCode, u".claude"_s, u"CLAUDE_CONFIG_DIR"_s},
        {Tool::Codex, u".codex"_s, u"CODEX_HOME"_s},
        {Tool::Grok, u".grok"_s, u"GROK_HOME"_s},
        {Tool::OpenCode, u".local/share"_s, u"XDG_DATA_HOME"_s},
        {Tool::Pi, u".pi/agent"_s, u"PI_CODING_AGENT_DIR"_s},
        {Tool::Pi, u".pi/agent/sessions"_s, u"PI_CODING_AGENT_SESSION_DIR"_s},
    };
    for (const auto &[tool, usual, variable] : cases) {
        SCOPED_TRACE(variable.toStdString());
        TestScan desk;
        QString folder;
        {
            GeneratedHome generated(desk.home);
            folder = generated.addProject(u"shop"_s);
            generated.add({.tool = tool, .id = u"01a2b31c-8dbf-7f42-bf48-4b8d7608cb8b"_s, .folder = folder, .lastActive = desk.ago(1min)});
            desk.processes.running[10] = {generated.executable(tool), {{u"pi"_s}}, folder, {.startedAt = desk.ago(2min)}};
        }
        ASSERT_TRUE(QDir(desk.home).rename(usual, u"elsewhere"_s));
        desk.processes.running[10].environment.emplace().insert(variable, tool == Tool::Codex ? u"../../elsewhere"_s : u"~/elsewhere"_s);

        SessionDiscovery discovery(desk.platform, {});
        const QList<AgentSession> cards = discovery.scan(ScanScope::Live);
        ASSERT_EQ(cards.size(), 1);
        EXPECT_EQ(cards[0].cliPid, 10);
        EXPECT_FALSE(cards[0].recentMessages.isEmpty());
    }
}

TEST(SessionDiscovery, findsARealProcessOfEachToolOnce)
{
    TestPlatform platform;
    platform.clock = std::make_unique<SystemClock>();
    platform.processes = std::make_unique<LinuxProcesses>();
    GeneratedHome generated(platform.folders.home);
    const auto cardsIn = [](SessionDiscovery &discovery, const QString &folder) {
        QList<AgentSession> cards = discovery.scan(ScanScope::Live, Force::Yes);
        cards.removeIf([&](const AgentSession &card) { return card.cwd != folder; });
        return cards;
    };
    for (const Tool tool : {Tool::ClaudeCode, Tool::Cursor, Tool::Grok, Tool::OpenGrok, Tool::OpenCode, Tool::Codex, Tool::Pi}) {
        SCOPED_TRACE(int(tool));
        const QString name = u"my-app.%1"_s.arg(int(tool));
        const MadeUpSession session{.tool = tool, .id = name, .folder = generated.addProject(name, u"fix/it"_s), .lastActive = platform.clock->now()};
        const int pid = generated.start(session);
        ASSERT_GT(pid, 0);
        generated.add(session);

        SessionDiscovery discovery(platform, {});
        const QList<AgentSession> running = cardsIn(discovery, session.folder);
        ASSERT_EQ(running.size(), 1);
        EXPECT_EQ(running[0].cliPid, pid);
        EXPECT_EQ(running[0].projectName, name);
        EXPECT_EQ(running[0].gitBranch, u"fix/it"_s);
        EXPECT_TRUE(running[0].recentMessages.contains(SessionChatMessage{.text = session.answer}));

        kill(pid, SIGKILL);
        waitpid(pid, nullptr, 0);
        const QList<AgentSession> closed = cardsIn(discovery, session.folder);
        ASSERT_EQ(closed.size(), 1);
        EXPECT_FALSE(closed[0].cliPid);
    }
}
