#include "Sessions/Agents/Cursor/CursorScanner.h"

#include "Platform/Storage/Paths.h"
#include "Sessions/Agents/Cursor/CursorProjects.h"
#include "Sessions/Agents/Cursor/CursorTranscript.h"
#include "Sessions/Agents/Cursor/CursorWorkspaces.h"
#include "Sessions/Discovery/ScannerTest.h"
#include "Sessions/Discovery/Transcripts.h"

#include "FakeApplications.h"
#include "FakeWindows.h"

#include <QDir>

struct CursorScannerTest : ScannerTest<Tool::Cursor>
{
    FakeApplications &applications = static_cast<FakeApplications &>(*(platform.applications = std::make_unique<FakeApplications>()));
    FakeWindows &windows = static_cast<FakeWindows &>(*(platform.windows = std::make_unique<FakeWindows>()));

    static QByteArray said(const QByteArray &role, const QByteArray &text = "words")
    {
        return R"({"role":")" + role + R"(","message":{"content":")" + text + "\"}}\n";
    }
    static QByteArray kind(const QByteArray &type) { return R"({"type":")" + type + "\"}\n"; }

    QList<AgentSession> stored() { return CursorScanner::findCursorSessionsFromTranscripts(context()); }
    QList<AgentSession> live(ScanScope scope = ScanScope::Live) { return CursorScanner::discoverLiveCursorSessions(context(scope)); }
    QStringList openFolders() { return CursorWorkspaces::discoverOpenCursorWorkspacePaths(context(), 50); }
    void startEditor()
    {
        processes.running[50] = {.executable = u"/usr/share/cursor/cursor"_s, .folder = u"/"_s};
        applications.applications = {{.pid = 50, .bundleIdentifier = u"com.todesktop.230313mzl4w4u92"_s}};
    }
    void writeStorage(const QByteArray &json) { write(u".config/Cursor/User/globalStorage/storage.json"_s, json); }
};

TEST_F(CursorScannerTest, readsConversationsAndTheirSubagents)
{
    const QString folder = Paths::parent(generated.add(session(u"a"_s, 10s)));
    GeneratedHome::write(folder + u"/subagents/s.jsonl"_s, said("assistant") + said("user", "Look\\n" + QByteArray(68, 'x')), ago(5s));
    GeneratedHome::write(folder + u"/subagents/stale.jsonl"_s, said("user"), ago(1h));
    GeneratedHome::write(folder + u".jsonl"_s, said("user"), ago(20s));
    GeneratedHome::write(folder + u"-single.jsonl"_s, said("user"), ago(30s));
    GeneratedHome::write(Paths::parent(folder) + u"/subagents/x.jsonl"_s, said("user"), ago(0s));
    GeneratedHome::write(Paths::parent(generated.add(session(u"old"_s, 1h))) + u"/subagents/t.jsonl"_s, said("user"), ago(0s));

    const QList<AgentSession> cards = stored();
    ASSERT_EQ(ids(cards), u"cursor:a cursor:a-single cursor:sub:a:s"_s);
    const AgentSession &subagent = cards[0], &parent = cards[1];
    EXPECT_EQ(parent.cwd, project);
    EXPECT_EQ(chat(parent.recentMessages), u"> How many kinds of beans are in the list?|I will look at the files.|There are seven kinds."_s);
    EXPECT_EQ(subagent.source, u"cursor-subagent"_s);
    EXPECT_EQ(subagent.parentSessionId, parent.id);
    EXPECT_EQ(subagent.projectName, u"Sub · "_s + parent.projectName);
    EXPECT_EQ(subagent.gitBranch, u"beans"_s);
    EXPECT_EQ(subagent.subtitle, u"Look "_s + QString(66, u'x') + u'…');
}

TEST_F(CursorScannerTest, keepsSixLinesAndAtMostFourOfASide)
{
    QByteArray jsonl = said("user", "u1") + said("user", "u2") + said("user", QByteArray(401, 'x')) + said("User", "no");
    for (const char *text : {"a1", "a2", "a3", "a4", "a5"})
        jsonl += said("assistant", text);
    const QString path = write(u"t.jsonl"_s, jsonl);
    for (const int shift : {0, 1, 2}) {
        damage(write(u"t.jsonl"_s, jsonl), shift);
        EXPECT_EQ(chat(CursorTranscript::parseCursorTranscriptUncached(path).messages), u"> u2|> %1…|a2|a3|a4|a5"_s.arg(QString(399, u'x')));
    }
    const QString longer = write(u"longer.jsonl"_s, said("assistant", QByteArray(3000, 'x') + " Push it?"));
    EXPECT_TRUE(chat(CursorTranscript::parseCursorTranscriptUncached(longer).messages).endsWith("x Push it?"_L1));
}

TEST_F(CursorScannerTest, tellsWorkFromRest)
{
    const QByteArray call = R"({"role":"assistant","message":{"content":[{"type":"tool_use","name":"Shell"}]}})" "\n";
    const struct { QByteArray jsonl; std::chrono::seconds age; Status status; } cases[] = {
        {kind("Tool_Call_Start"), 90s, Status::Running},
        {kind("tool_call"), 91s, Status::Idle},
        {kind("tool_call") + kind("tool_call_end"), 0s, Status::Idle},
        {kind("tool_result") + kind("tool_use"), 0s, Status::Running},
        {said("user"), 90s, Status::Processing},
        {said("user"), 91s, Status::Idle},
        {kind("turn_end") + said("User"), 0s, Status::Idle},
        {kind("turn_end") + said("assistant"), 20s, Status::Processing},
        {kind("turn_end") + said("assistant"), 21s, Status::Idle},
        {call + kind("turn_ended"), 0s, Status::Idle},
        {kind("turn_ended") + said("user"), 200s, Status::Processing},
        {call + said("assistant"), 200s, Status::Processing},
        {call, 300s, Status::Running},
        {call, 301s, Status::Idle},
    };
    for (const auto &[jsonl, age, status] : cases) {
        const QString path = write(u"t.jsonl"_s, jsonl, age);
        DiscoveryCaches fresh;
        EXPECT_EQ(CursorTranscript::inferCursorAgentStatus(fresh, path, ago(age), {}, ago(0s)), status) << jsonl.toStdString() << age.count();
    }
}

TEST_F(CursorScannerTest, findsTheFolderBehindAName)
{
    for (const char *folder : {"a/b.c/d e", "a/b", "code/moved-app", "Desktop"})
        QDir(home).mkpath(QLatin1StringView(folder));
    for (const char *link : {"x.x", "x_x", "x x"})
        QFile::link(home, home + u'/' + QLatin1StringView(link));
    const QString prefix = Transcripts::strictlyEncoded(home).mid(1);
    const struct { QString rest; std::optional<QString> path; } cases[] = {
        {u""_s, home},
        {u"-a-b-c-d-e"_s, home + u"/a/b.c/d e"_s},
        {u"-Desktop"_s, home + u"/Desktop"_s},
        {u"-Documents"_s, {}},
        {u"-Desktop-moved-app"_s, home + u"/code/moved-app"_s},
        {u"-x"_s.repeated(60) + u"-nothing"_s, {}},
    };
    for (const auto &[rest, path] : cases)
        EXPECT_EQ(CursorProjects::decodeCursorProjectPath(prefix + rest, home), path) << rest.toStdString();
    EXPECT_EQ(CursorProjects::decodeCursorProjectPath(u"usr-bin"_s, home), u"/usr/bin"_s);
}

TEST_F(CursorScannerTest, aProcessGetsTheNewestConversationOfItsFolder)
{
    generated.add(session(u"older"_s, 90s));
    generated.add(session(u"a"_s, 31s));
    run(10, 20s);
    run(11).status.startedAt = {};
    run(12).arguments = {u"node"_s, u"/x/index.js"_s, u"worker"_s, u"start"_s};
    EXPECT_EQ(ids(live()), QString());
    run(13);
    run(14);
    EXPECT_EQ(ids(live()), u"cursor:a@13"_s);
}

TEST_F(CursorScannerTest, eachOpenWindowIsACardWhileTheEditorRuns)
{
    generated.add(session(u"a"_s, 48h, Doing::Working));
    writeStorage(R"({"windowsState":{"lastActiveWindow":{"folder":"file://)" + project.toUtf8().replace(' ', "%20")
                 + R"("},"openedWindows":[{"folder":"file:///srv/shop"},{"folder":"file:///x/empty-window"},{"folder":"ssh://h/x"}]},)"
                   R"("backupWorkspaces":{"folders":[{"folderUri":"file:///srv/closed"}]}})");
    EXPECT_EQ(ids(live()), QString());
    startEditor();
    EXPECT_EQ(ids(live(ScanScope::Lookup)), QString());

    const QList<AgentSession> cards = live();
    ASSERT_EQ(cards.size(), 2);
    const AgentSession &bare = cards[0], &abandoned = cards[1];
    EXPECT_TRUE(bare.id.startsWith(u"cursor:open-"));
    EXPECT_EQ(bare.id, live().first().id);
    EXPECT_EQ(bare.lastActivity, ago(0s));
    EXPECT_EQ(bare.subtitle, u"Open window"_s);
    EXPECT_EQ(ids({abandoned}), u"cursor:a@50"_s);
    EXPECT_EQ(abandoned.lastActivity, ago(60s));
    EXPECT_EQ(abandoned.status, Status::Idle);
}

TEST_F(CursorScannerTest, asksOneSourceOfOpenFoldersAfterTheOther)
{
    startEditor();
    for (const auto &[name, age] : {std::pair("old", 50s), {"new", 10s}, {"empty-window", 0s}}) {
        const QString path = write(u".config/Cursor/User/workspaceStorage/%1/workspace.json"_s.arg(QLatin1StringView(name)),
                                   R"({"folder":"file:///srv/)" + QByteArray(name) + "\"}");
        GeneratedHome::setModified(Paths::parent(path), ago(age));
    }
    windows.windows = {{.ownerPid = 50, .size = {200, 900}}};
    EXPECT_EQ(openFolders(), QStringList());
    windows.windows = {{.ownerName = u"Cursor"_s, .size = {281, 900}}};
    EXPECT_EQ(openFolders(), QStringList{u"/srv/new"_s});
    writeStorage(R"({"windowsState":{},"backupWorkspaces":{"folders":[{"folderUri":"file:///srv/backup"}]}})");
    EXPECT_EQ(openFolders(), QStringList{u"/srv/backup"_s});

    writeStorage("{\"cut");
    QDir(home).mkpath(u"code/my-app"_s);
    processes.running[51] = {u"/usr/share/cursor/cursor"_s, QStringList{u"Cursor Helper: extension-host my-app [1-2]"_s}};
    processes.running[52] = {u"/usr/share/cursor/cursor"_s, QStringList{u"extension-host"_s, u"[1-3]"_s}};
    EXPECT_EQ(openFolders(), QStringList{home + u"/code/my-app"_s});
}

TEST_F(CursorScannerTest, ofTwoCardsOfASessionTheRealFolderWinsAndTheLaterTimeStays)
{
    const AgentSession real{.id = u"cursor:a"_s, .cwd = project, .projectName = u"shop"_s, .lastActivity = ago(90s)};
    const AgentSession empty{.id = real.id, .cwd = u"empty-window"_s, .lastActivity = ago(60s)};
    const QList<AgentSession> merged = CursorScanner::mergeOpenCursorWindows({real}, {empty}, home);
    ASSERT_EQ(merged.size(), 1);
    EXPECT_EQ(merged[0].cwd, project);
    EXPECT_EQ(merged[0].lastActivity, ago(60s));
}
