#include "Sessions/Agents/Opencode/OpencodeScanner.h"

#include "Home/OpencodeWriter.h"
#include "Platform/Children/ChildProcess.h"
#include "Sessions/Briefs/Conversation.h"
#include "Sessions/Discovery/ScannerTest.h"

#include <QtConcurrentRun>

struct OpencodeScannerTest : ScannerTest<Tool::OpenCode>
{
    const QString path = home + u"/.local/share/opencode/opencode.db"_s;
    std::optional<OpencodeWriter> database{path};
    const QString firstTurn = u"> How many kinds of beans are in the list?|I will look at the files.|There are seven kinds."_s;

    QList<AgentSession> cards() { return OpencodeScanner::findOpencodeSessionsFromDB(context()); }
    QString chatNow() { return chat(cards().value(0).recentMessages); }
    static QByteArray text(const QByteArray &words, const QByteArray &members = {})
    {
        return R"({"type":"text","text":")" + words + '"' + members + '}';
    }
};

TEST_F(OpencodeScannerTest, readsRecentSessionsThatAreNotArchived)
{
    for (const char *id : {"archived", "config", "child"})
        database->add(session(QLatin1StringView(id)));
    database->add(session(u"a"_s, 10s));
    database->add(session(u"asks"_s, 20s, Doing::Waiting));
    database->add(session(u"old"_s, 1201s));
    database->run("UPDATE session SET time_archived = 1 WHERE id = 'archived'");
    database->run("UPDATE session SET directory = '/x/.config/opencode' WHERE id = 'config'");
    database->run("UPDATE session SET parent_id = 'a', title = 'New session - 2026', model = NULL WHERE id = 'child'");
    run(10);

    const QList<AgentSession> found = cards();
    ASSERT_EQ(ids(found), u"opencode:a opencode:asks opencode:child"_s);
    const AgentSession &child = found[0], &card = found[1];
    EXPECT_EQ(card.model, u"claude-sonnet-5-5"_s);
    EXPECT_EQ(card.subtitle, u"Count the beans"_s);
    EXPECT_EQ(card.gitBranch, u"beans"_s);
    EXPECT_EQ(card.transcriptPath, u"opencode-db://a"_s);
    EXPECT_EQ(chat(card.recentMessages), firstTurn);
    EXPECT_TRUE(chat(found[2].recentMessages).endsWith(u"|? Shall I change the tests too?"));
    EXPECT_EQ(child.parentSessionId, card.id);
    EXPECT_FALSE(child.subtitle || child.model);
    EXPECT_EQ(OpencodeScanner::conversationsOf(CLIAgentProcess::all(context()), context()).byPid.value(10), card);
}

TEST_F(OpencodeScannerTest, followsAnAnswerToItsEndOrFailureWhileTheSessionsTimeStandsStill)
{
    database->add(session(u"a"_s, 10s));
    EXPECT_EQ(chatNow(), firstTurn);
    database->addMessage(u"a"_s, "user", ago(2s), {text(QByteArray(300, 'x')), text("no", R"(,"synthetic":true)")});
    database->addMessage(u"a"_s, "assistant", ago(1s), {text("one"), text(" "), text("two")});
    platform.time().advance(3999ms);
    EXPECT_EQ(chatNow(), firstTurn);
    platform.time().advance(1ms);
    const auto lately = Conversation::lastLines(cards().value(0), 3, Conversation::Span{ago(9s), ago(0s)});
    ASSERT_EQ(lately.size(), 2);
    EXPECT_EQ(lately[0].text + lately[1].text, u"onetwo"_s);
    EXPECT_EQ(chatNow(), firstTurn + u"|> %1|one|two"_s.arg(QString(280, u'x')));

    database->addMessage(u"a"_s, "assistant", ago(0s), {});
    database->run(R"(UPDATE message SET data = json_set(data, '$.error.data.message', 'Limit reached')
                     WHERE time_created = (SELECT max(time_created) FROM message))");
    platform.time().advance(4s);
    EXPECT_TRUE(chatNow().endsWith(u"|two|Limit reached"));
}

TEST_F(OpencodeScannerTest, asksOnlyWhenTheDatabaseOrItsLogHasChanged)
{
    database->add(session(u"a"_s));
    const QDateTime written = ago(1min);
    const auto idsWithLogOf = [&](const QDateTime &time) {
        GeneratedHome::setModified(path, written);
        GeneratedHome::setModified(path + u"-wal"_s, time);
        platform.time().advance(4s);
        return ids(cards());
    };
    EXPECT_EQ(idsWithLogOf(written), u"opencode:a"_s);
    database->add(session(u"b"_s));
    EXPECT_EQ(idsWithLogOf(written.addSecs(1)), u"opencode:a opencode:b"_s);

    database->run("PRAGMA wal_checkpoint(RESTART)"); // the log keeps its size from here on
    database->run("UPDATE session SET time_archived = 1 WHERE id = 'b'");
    EXPECT_EQ(idsWithLogOf(written.addSecs(2)), u"opencode:a"_s);
    database->run("UPDATE session SET time_archived = 1");
    EXPECT_EQ(idsWithLogOf(written.addSecs(2)), u"opencode:a"_s); // size and time of the log are unchanged
    EXPECT_EQ(idsWithLogOf(written.addSecs(3)), QString());
}

TEST_F(OpencodeScannerTest, aLockedOrDamagedDatabaseLeavesWhatIsKnown)
{
    database->run("PRAGMA journal_mode = DELETE");
    database->add(session(u"a"_s));
    database->run("BEGIN EXCLUSIVE");
    EXPECT_EQ(ids(cards()), QString());
    database->run("COMMIT");
    caches.opencode.opencodeRows(path, ago(0s));
    database->run("BEGIN EXCLUSIVE");
    EXPECT_EQ(ids(cards()), u"opencode:a"_s);
    database->run("COMMIT");
    EXPECT_EQ(chatNow(), firstTurn);

    database.reset();
    GeneratedHome::write(path, QByteArray(8192, 'x'));
    platform.time().advance(4s);
    EXPECT_EQ(chatNow(), firstTurn);
    QFile::remove(path);
    EXPECT_EQ(ids(cards()), QString());
}

TEST_F(OpencodeScannerTest, readsAnOlderDatabaseInAnotherPlace)
{
    database.emplace(home + u"/other.db"_s);
    database->add(session(u"a"_s));
    database->run("ALTER TABLE session DROP COLUMN parent_id");
    environment.insert(u"OPENCODE_DB"_s, u"~/other.db"_s);
    EXPECT_EQ(chatNow(), firstTurn);
}

TEST_F(OpencodeScannerTest, seesWholeStatesWhileAnotherProcessWrites)
{
    database->add(session(u"a"_s));
    database->run("UPDATE part SET data = ? WHERE data LIKE '%\"text\"%'", {text("0")});
    QByteArray script = ".timeout 5000\nPRAGMA synchronous = OFF;\n";
    for (int round = 1; round <= 500; ++round)
        script += "UPDATE part SET time_updated = time_updated + 1, data = '" + text(QByteArray::number(round)) + "' WHERE data LIKE '%\"text\"%';\n";
    const auto writer = QtConcurrent::run([&] {
        return bool(ChildProcess::runBlocking({.program = ChildProcess::find(u"sqlite3"_s), .arguments = {path}, .input = script}));
    });
    QString seen;
    for (bool isLast = false; !isLast;) {
        isLast = writer.isFinished();
        platform.time().advance(4s);
        seen = chat(OpencodeScanner::findOpencodeSessionsFromDB(context(ScanScope::Lookup)).value(0).recentMessages);
        EXPECT_EQ(seen, u"> %1|%1|%1"_s.arg(seen.section(u'|', -1)));
    }
    EXPECT_TRUE(writer.result());
    EXPECT_EQ(seen, u"> 500|500|500"_s);
}

TEST_F(OpencodeScannerTest, tellsWhatASessionDoesWhileItsProcessRuns)
{
    const QByteArray heldCommand = R"({"type":"tool","tool":"bash","state":{"status":"running","input":{"command":"make"}}})";
    const struct { QByteArray part; std::chrono::seconds age; Status status; bool waits; } cases[] = {
        {text("half an ans"), 5s, Status::Processing, false},
        {R"({"type":"tool","tool":"bash","state":{"metadata":{"output":""},"status":"running"}})", 5s, Status::Running, false},
        {heldCommand, 0s, Status::Running, false},
        {heldCommand, 5s, Status::Idle, true},
        {R"({"type":"tool","tool":"question","state":{"status":"running","input":{"questions":[{"question":"Red?"}]}}})", 0s, Status::Idle, true},
    };
    database->add(session(u"a"_s, 10min));
    run(10);
    EXPECT_EQ(cards().value(0).status, Status::Idle);
    for (const auto &[part, age, status, waits] : cases) {
        SCOPED_TRACE(part.toStdString());
        platform.time().advance(1min);
        database->addMessage(u"a"_s, "assistant", ago(age), {part});
        run(10);
        EXPECT_EQ(cards().value(0).status, status);
        EXPECT_EQ(cards().value(0).recentMessages.last().pendingBlockingTool, waits);

        processes.running.clear();
        EXPECT_EQ(cards().value(0).status, Status::Idle);
        EXPECT_FALSE(cards().value(0).recentMessages.last().pendingBlockingTool);
    }

    run(10);
    const auto with = [&](const char *state) { return QByteArray(heldCommand).replace(R"("input":{"command":"make"})", state); };
    database->addMessage(u"a"_s, "assistant", ago(-1ms),
                         {with(R"("metadata":{},"input":{"command":"approved"})"), heldCommand, with(R"("input":{"command":"asked about next"})")});
    database->addMessage(u"a"_s, "user", ago(-2ms), {text("queued")});
    ScanContext wary = context();
    wary.isWary = true;
    EXPECT_TRUE(chat(OpencodeScanner::findOpencodeSessionsFromDB(wary).value(0).recentMessages).endsWith(u"? make"));
}
