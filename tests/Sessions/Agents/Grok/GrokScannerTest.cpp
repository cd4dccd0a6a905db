#include "Sessions/Agents/Grok/GrokScanner.h"

#include "Platform/Storage/Paths.h"
#include "Sessions/Agents/Grok/GrokActivity.h"
#include "Sessions/Agents/Grok/GrokChat.h"
#include "Sessions/Discovery/ScannerTest.h"

struct GrokScannerTest : ScannerTest<Tool::Grok>
{
    QList<AgentSession> cards(ScanScope scope = ScanScope::Live) { return GrokScanner::discoverGrokFamilySessions(context(scope)); }
    void addListed(const MadeUpSession &made, int pid, std::chrono::milliseconds opened = 1h)
    {
        generated.add(made);
        generated.listAsLive(made, pid, 0, ago(opened));
    }
    /// Returns the session folder.
    QString addByHand(const QString &group, const QString &id, const QByteArray &history, const QByteArray &summary = "{}")
    {
        write(u".grok/sessions/%1/%2/summary.json"_s.arg(group, id), summary);
        return Paths::parent(write(u".grok/sessions/%1/%2/chat_history.jsonl"_s.arg(group, id), history));
    }
};

TEST_F(GrokScannerTest, readsTheSessionsOfBothTools)
{
    const QString path = generated.add(session(u"a"_s, 10s));
    MadeUpSession other = session(u"a"_s);
    other.tool = Tool::OpenGrok;
    generated.add(other);
    environment.insert(u"GROK_HOME"_s, u"~/.opengrok"_s);
    ASSERT_EQ(ids(cards()), u"grok:a opengrok:a"_s);

    for (const int shift : {0, 1, 2}) {
        damage(generated.add(session(u"a"_s, 10s)), shift);
        const AgentSession card = withId(cards(), u"grok:a"_s);
        EXPECT_EQ(card.cwd, project);
        EXPECT_EQ(card.projectName, u"seed.list v-2"_s);
        EXPECT_EQ(card.gitBranch, u"beans"_s);
        EXPECT_EQ(card.model, u"grok-4.7"_s);
        EXPECT_EQ(card.subtitle, u"Count the beans"_s);
        EXPECT_EQ(card.transcriptPath, path);
        EXPECT_EQ(chat(card.recentMessages), u"> How many kinds of beans are in the list?|I will look at the files.|There are seven kinds."_s);
    }
}

TEST_F(GrokScannerTest, takesOnlyTheNewestOfAGroupAndNothingHidden)
{
    QString group;
    for (int number = 5; number >= 1; --number)
        group = Paths::parent(Paths::parent(generated.add(session(QString::number(number), number * 1s))));
    addByHand(Paths::lastComponent(group), u"helper"_s, {}, R"({"session_kind":"subagent"})");
    addByHand(u"%2Fsrv%2Fcrewhall-cli-1"_s, u"team"_s, {});
    GeneratedHome::setModified(group, ago(4800s));
    EXPECT_EQ(ids(cards()), u"grok:1 grok:2"_s);
    GeneratedHome::setModified(group, ago(4801s));
    EXPECT_EQ(ids(cards()), QString());
    EXPECT_EQ(ids(cards(ScanScope::Lookup)), u"grok:1 grok:2 grok:3 grok:4"_s);
}

TEST_F(GrokScannerTest, findsFolderAndNameWhereTheGroupTellsLittle)
{
    const QString atHome = QString(home).replace(u'/', u"%2F"_s);
    const QString mentioned = generated.addProject(u"mill"_s);
    addByHand(u"%2Fsrv%2F100% sure"_s, u"percent"_s, {});
    addByHand(u"slug-12ab"_s, u"slug"_s, {});
    write(u".grok/sessions/slug-12ab/.cwd"_s, "/srv/very/long\n");
    addByHand(u"odd"_s, u"summary"_s, {}, R"({"info":{"cwd":"/srv/shop"}})");
    addByHand(u"odd"_s, u"mined"_s, R"({"type":"assistant","content":"See ~/Projects/mill/a.c"})");
    addByHand(atHome, u"prompt"_s, R"({"type":"user","content":"two\nlines )" + QByteArray(31, 'x') + "\"}");
    addByHand(atHome, u"bare"_s, {}, R"({"current_model_id":"xai/grok-9"})");

    const QList<AgentSession> found = cards();
    const struct { QString id, cwd, name; } cases[] = {
        {u"percent"_s, u"/srv/100% sure"_s, u"100% sure"_s},
        {u"slug"_s, u"/srv/very/long"_s, u"long"_s},
        {u"summary"_s, u"/srv/shop"_s, u"shop"_s},
        {u"mined"_s, mentioned, u"mill"_s},
        {u"prompt"_s, home, u"two lines "_s + QString(29, u'x') + u'…'},
        {u"bare"_s, home, u"Grok · grok-9"_s},
    };
    for (const auto &[id, cwd, name] : cases) {
        EXPECT_EQ(withId(found, u"grok:"_s + id).cwd, cwd);
        EXPECT_EQ(withId(found, u"grok:"_s + id).projectName, name);
    }
}

TEST_F(GrokScannerTest, aListedSessionIsLiveOnlyWithItsOwnProcess)
{
    addListed(session(u"crashed"_s, 2h), 9);
    addListed(session(u"a"_s, 3h), 10);
    addListed(session(u"second-tab"_s, 4h), 10, 10min);
    addListed(session(u"reused"_s, 5s), 11);
    generated.listAsLive(session(u".."_s), 10, 0, ago(1h));
    run(10, 1h - 10s);
    run(11, 1h - 11s).executable = u"/usr/bin/vim"_s;
    EXPECT_EQ(ids(cards()), u"grok:a@10 grok:reused grok:second-tab@10"_s);
    run(12);
    EXPECT_EQ(ids(cards()), u"grok:a@10 grok:crashed@12 grok:reused grok:second-tab@10"_s);
}

TEST_F(GrokScannerTest, unlistedProcessesShareOutTheNewestSessionsOfTheirFolder)
{
    for (const int hours : {3, 2, 1})
        generated.add(session(QString::number(hours), hours * 1h));
    write(u".grok/active_sessions.json"_s, "[{\"session_id\":");
    run(10);
    run(11);
    run(12).executable = generated.executable(Tool::OpenGrok);
    EXPECT_EQ(ids(cards()), u"grok:1@10 grok:2@11"_s);
}

TEST_F(GrokScannerTest, theEventsTellWorkFromWaitingForPermission)
{
    addListed(session(u"works"_s, 100s, Doing::Working), 10);
    addListed(session(u"waits"_s, 5s, Doing::Waiting), 10);
    addListed(session(u"rests"_s, 0s), 10);
    addListed(session(u"died"_s, 5s, Doing::Waiting), 11);
    run(10);
    const QList<AgentSession> found = cards();
    const struct { QString id; Status status; bool waits; } cases[] = {
        {u"grok:works"_s, Status::Running, false}, {u"grok:waits"_s, Status::Idle, true},
        {u"grok:rests"_s, Status::Idle, false},    {u"grok:died"_s, Status::Idle, false}};
    for (const auto &[id, status, waits] : cases) {
        EXPECT_EQ(withId(found, id).status, status) << id.toStdString();
        EXPECT_EQ(chat(withId(found, id).recentMessages).contains(u"|? "), waits) << id.toStdString();
        EXPECT_EQ(chat(withId(found, id).recentMessages).endsWith(u"\nls"), waits) << "the command to approve";
    }
    const QString history = withId(found, u"grok:waits"_s).transcriptPathText();
    GeneratedHome::write(history, R"({"type":"assistant","content":"Both.","tool_calls":[{"arguments":"{\"command\":\"rm a\"}"},{"arguments":"{\"command\":\"ls\"}"}]})");
    EXPECT_TRUE(chat(withId(cards(), u"grok:waits"_s).recentMessages).endsWith(u"? Both.")) << "either may be the one that waits";
}

TEST_F(GrokScannerTest, withoutEventsTheUpdatesTellTheStatus)
{
    const auto update = [](const QByteArray &kind, const QByteArray &status = {}) {
        return R"({"params":{"update":{"sessionUpdate":")" + kind + R"(","status":")" + status + "\"}}}\n";
    };
    const QByteArray call = update("tool_call"), chunk = update("agent_message_chunk");
    const struct { QByteArray log; std::chrono::seconds limit; Status status; } cases[] = {
        {call + call + update("tool_call_update", "completed") + chunk, 90s, Status::Running},
        {call + update("tool_call_update", "in_progress") + chunk, 90s, Status::Running},
        {call + update("tool_call_update", "failed") + chunk, 45s, Status::Processing},
        {call + update("turn_completed"), 0s, Status::Idle},
        {update("Tool_Call"), 12s, Status::Processing},
        {"{}", 12s, Status::Processing},
    };
    for (const auto &[log, limit, status] : cases) {
        const QString folder = Paths::parent(write(u"s/updates.jsonl"_s, log));
        DiscoveryCaches fresh;
        EXPECT_EQ(GrokActivity::inferGrokStatus(fresh, folder, ago(limit), ago(0s)), status) << log.toStdString();
        EXPECT_EQ(GrokActivity::inferGrokStatus(fresh, folder, ago(limit + 1s), ago(0s)), Status::Idle) << log.toStdString();
    }
}

TEST_F(GrokScannerTest, theSummaryGivesTheTimeOnlyWithoutLogs)
{
    const QString folder = Paths::parent(write(u"s/summary.json"_s, R"({"last_active_at":"soon","updated_at":"2025-05-01T10:20:30.123456Z"})"));
    EXPECT_EQ(GrokActivity::grokSessionLastActivity(folder), QDateTime({2025, 5, 1}, {10, 20, 30, 123}, Qt::UTC));
    write(u"s/updates.jsonl"_s, {}, 20s);
    write(u"s/chat_history.jsonl"_s, {}, 10s);
    EXPECT_EQ(GrokActivity::grokSessionLastActivity(folder), ago(10s));
}

TEST(GrokChat, showsOnlyWhatPeopleSaid)
{
    const struct { QString text, shown; } cases[] = {
        {u"x <user_query>\nFix it\n</user_query> y"_s, u"Fix it"_s},
        {u"<user_query>Fix"_s, u"<user_query>Fix"_s},
        {u"<git_status>a\n</git_status>Fix<git_status>b</git_status> it"_s, u"Fix it"_s},
        {u"<system-reminder>a</system-reminder>"_s, {}},
        {u"<other>a</other>"_s, {}},
        {u"👍🏽k"_s, {}},
        {u"sixteen letters."_s, u"sixteen letter…"_s},
    };
    for (const auto &[text, shown] : cases)
        EXPECT_EQ(GrokChat::sanitizeGrokDisplayText(text, 15), shown);
}
