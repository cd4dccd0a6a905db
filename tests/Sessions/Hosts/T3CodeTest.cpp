#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/Focus/SessionFocus.h"
#include "Sessions/Hosts/T3CodeDiscovery.h"
#include "Sessions/Hosts/T3FocusTarget.h"
#include "Sessions/Orders/SessionContinuation.h"

#include "FakeControls.h"
#include "TestScan.h"

#include <QDir>

#include <sqlite3.h>

using namespace Qt::StringLiterals;

namespace {

const QString t3 = u"com.t3tools.t3code"_s;

constexpr auto oldLayout = R"(
CREATE TABLE projection_projects (project_id, title, workspace_root, deleted_at);
CREATE TABLE projection_threads (thread_id, title, updated_at, project_id DEFAULT 'p', worktree_path, branch,
  model_selection_json, pending_approval_count, pending_user_input_count, deleted_at, archived_at, settled_at);
CREATE TABLE projection_thread_sessions (thread_id, active_turn_id, status);
CREATE TABLE projection_thread_messages (message_id, thread_id, role, text, created_at);
INSERT INTO projection_projects VALUES ('p', 'seeds', '/seeds', NULL);
INSERT INTO projection_threads (thread_id, title, updated_at) VALUES ('old', 'Old', '2020-01-01T00:00:00Z'),
  ('week', 'A week ago', '2025-12-29T09:00:00Z'), ('zoneless', 'No zone', '2026-01-05T08:00:00');
INSERT INTO projection_thread_sessions VALUES ('old', 'turn', 'running');
INSERT INTO projection_thread_messages VALUES (1, 'old', 'user', ' Sort ', '2026-01-05T08:00:00.5Z'),
  (2, 'old', 'assistant', 'Sorted', '2026-01-05T08:01:00Z'), (3, 'old', 'user', '  ', '2026-01-05T08:02:00Z');)";

constexpr auto newLayout = R"(
CREATE TABLE projection_projects (project_id, title, workspace_root, deleted_at);
CREATE TABLE orchestration_v2_projection_threads (thread_id, project_id, title, updated_at, archived_at, deleted_at, payload_json);
CREATE TABLE orchestration_v2_projection_runs (thread_id, status);
CREATE TABLE orchestration_v2_projection_runtime_requests (thread_id, status);
CREATE TABLE orchestration_v2_projection_messages (message_id, thread_id, role, created_at, updated_at, payload_json);
INSERT INTO projection_projects VALUES ('p', 'seeds', '/seeds', NULL);
INSERT INTO orchestration_v2_projection_threads VALUES
  ('a', 'p', 'Sort', '2026-01-05T08:59:00Z', NULL, NULL, '{"branch":"sort","worktreePath":"/sort","modelSelection":{"model":"sol"}}'),
  ('b', 'p', 'Drop', '2026-01-05T08:58:00Z', NULL, NULL, '{}'),
  ('c', 'p', 'Put away', '2026-01-05T08:00:00Z', NULL, NULL, '{"settledAt":"2026-01-05T08:00:00Z"}');
INSERT INTO orchestration_v2_projection_runs VALUES ('a', 'running'), ('b', 'running');
INSERT INTO orchestration_v2_projection_runtime_requests VALUES ('b', 'pending');
INSERT INTO orchestration_v2_projection_messages VALUES (1, 'a', 'user', '', '2026-01-05T08:59:00Z', '{"text":"By month"}');)";

void makeDatabase(const QString &home, const QString &name, const char *sql)
{
    QDir(home).mkpath(u".t3/userdata"_s);
    sqlite3 *database = nullptr;
    sqlite3_open(qPrintable(home + "/.t3/userdata/"_L1 + name), &database);
    EXPECT_EQ(sqlite3_exec(database, sql, nullptr, nullptr, nullptr), SQLITE_OK);
    sqlite3_close(database);
}

QStringList summary(const QList<AgentSession> &cards)
{
    QStringList lines;
    for (const AgentSession &card : cards) {
        QStringList words{card.id, card.cwd, card.gitBranchText(), card.modelText(), card.statusText(), card.subtitleText()};
        for (const SessionChatMessage &message : card.recentMessages)
            words << (message.isUser ? u'>' : u'<') + message.text;
        lines << words.join(u' ').simplified();
    }
    return lines;
}

struct T3Window : ControlledDesk
{
    T3Window() : ControlledDesk(t3) { makeDatabase(platform.folders.home, u"statev2.sqlite"_s, newLayout); }

    void show(const QString &thread) { controls.at(page).details.url = "t3code://app/#/local/"_L1 + thread; }
    AccessibleElement addRow() { return controls.add({.role = u"AXButton"_s, .title = u"Sort, 1m, seeds"_s, .frame = QRectF(0, 0, 9, 9)}, page); }
    QString focus()
    {
        AgentSession card;
        card.id = u"t3:a"_s;
        card.source = u"t3"_s;
        return finish(SessionVoiceControl::focusOnScreen(card)).line;
    }

    AccessibleElement page = controls.add({.role = u"AXWebArea"_s, .title = u"T3"_s});
    AccessibleElement search = controls.add({.role = u"AXTextField"_s, .title = u"Search threads"_s, .value = u"mine"_s}, page);
};

} // namespace

TEST(T3Code, listsThreadsOfEitherLayoutInPlaceOfItsBareProcesses)
{
    TestScan desk;
    desk.processes.running[51].status.parent = 50;
    QList<AgentSession> found(2);
    found[0].id = u"child"_s;
    found[0].cliPid = 51;
    found[1].id = u"stranger"_s;
    found[1].cliPid = 60;
    const auto merged = [&] { return summary(T3CodeDiscovery::discoverAndMerge(found, desk.context())); };

    makeDatabase(desk.home, u"state.sqlite"_s, oldLayout);
    EXPECT_EQ(merged(), (QStringList{u"child idle"_s, u"stranger idle"_s, u"t3:old /seeds idle Saved · T3 Code >Sort <Sorted"_s}));

    makeDatabase(desk.home, u"statev2.sqlite"_s, newLayout);
    desk.platform.use<FakeApplications>(desk.platform.applications).applications = {{50, t3, {}, {}, {}}};
    EXPECT_EQ(merged(), (QStringList{u"stranger idle"_s, u"t3:a /sort sort sol running Open window · T3 Code >By month"_s,
                                     u"t3:b /seeds idle Needs your input · T3 Code"_s}));
}

TEST(T3Code, knowsAThreadsRow)
{
    const T3FocusTarget target{u"a"_s, u"Sort it"_s, u"seeds"_s, u"main"_s};
    EXPECT_TRUE(target.matchesRow(u"SORT  it, Seeds"_s));
    EXPECT_TRUE(target.matchesRow(u"seeds 2m Settle thread Sort it main PR #4"_s));
    EXPECT_FALSE(target.matchesRow(u"seeds 2m Settle thread Sort it"_s));
    EXPECT_FALSE(target.matchesRow(u"Sort it again, seeds"_s));
    EXPECT_FALSE(T3FocusTarget::selectedThread(u"https://app/#/local/a"_s));
}

TEST(T3Code, clicksARowOnceWhenPressingItChangesNothing)
{
    T3Window window;
    window.controls.at(window.addRow()).onPress = [] { return true; };
    window.keys.onPosted = [&](const QString &) { window.show(u"a"_s); };
    EXPECT_EQ(window.focus(), u"Focused T3 Code · Sort"_s);
    EXPECT_EQ(window.keys.posted, QStringList{u"click"_s});
    EXPECT_GE(window.platform.clock->elapsed().count(), 300);
}

TEST(T3Code, pressesNeitherOfTwoRowsAndGivesTheSearchBack)
{
    T3Window window;
    window.addRow();
    window.addRow();
    window.show(u"b"_s);
    EXPECT_EQ(window.focus(), u"Opened T3 Code, but could not select Sort."_s);
    EXPECT_TRUE(window.keys.posted.isEmpty());
    EXPECT_EQ(window.controls.at(window.search).details.value, u"mine"_s);
    const QString audit = window.platform.folders.dotFolder() + "/desktop-audit.jsonl"_L1;
    EXPECT_TRUE(waitUntil([&] { return Files::read(audit).value_or("").contains(R"("pressed":"no","search":"set")"); }));
}

TEST(T3Code, anOrderGoesOnlyIntoTheEmptyChatOfItsThread)
{
    const struct { QString thread, shown, marks, draft; bool isSent; } cases[] = {
        {u"a"_s, u"a"_s, u"chat-composer"_s, {}, true},
        {u"a"_s, u"b"_s, u"chat-composer"_s, {}, false},
        {u"b"_s, u"b"_s, u"chat-composer"_s, {}, false}, // it waits for an approval
        {u"a"_s, u"a"_s, u"chat-composer"_s, u"my draft"_s, false},
        {u"a"_s, u"a"_s, u"xterm-helper-textarea chat"_s, {}, false},
        {u"a"_s, u"a"_s, u"commit message"_s, {}, false},
    };
    for (const auto &row : cases) {
        SCOPED_TRACE(&row - cases);
        T3Window window;
        window.show(row.shown);
        window.controls.marks = {row.marks};
        window.controls.focused = window.controls.add({.role = u"AXTextArea"_s, .value = row.draft, .isFocused = true, .isEditable = true}, window.page);
        QString submitted, &typed = window.controls.at(*window.controls.focused).details.value;
        window.keys.onPosted = [&](const QString &key) {
            if (key == "return"_L1)
                submitted = std::exchange(typed, {});
        };
        const QList<AgentSession> cards = SessionDiscovery::shared().scan(ScanScope::Live);
        const auto thread = std::ranges::find(cards, "t3:"_L1 + row.thread, &AgentSession::id);
        ASSERT_NE(thread, cards.end());
        const QString result = window.finish(SessionVoiceControl::continueInPlace(*thread, u"Fix it"_s, {})).line;
        EXPECT_TRUE(result.startsWith(row.isSent ? "Typed into live "_L1 : "PASTE_FAILED into "_L1)) << result.toStdString();
        EXPECT_EQ(submitted, row.isSent ? u"Fix it"_s : QString());
        EXPECT_EQ(typed, row.draft);
        EXPECT_TRUE(window.pasteboard.text.isEmpty());
    }
}
