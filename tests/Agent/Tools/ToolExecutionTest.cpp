#include "Agent/Tools/ToolExecution.h"

#include "Agent/Tools/ToolCatalog.h"
#include "Agent/Tools/ToolTable.h"
#include "Desktop/Control/DesktopMacTools.h"
#include "Desktop/Control/FieldEntry.h"
#include "Errands/Schedule/SpokenScheduleStore.h"
#include "Platform/KeyFocus.h"
#include "Platform/Storage/Files.h"
#include "Settings/ToolSettings.h"
#include "Tools/BrainTool.h"

#include "Agent/Loop/ScriptedTurn.h"
#include "FakeControls.h"
#include "Home/GeneratedHome.h"
#include "TestVariable.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct ToolExecution : ScriptedTurn
{
    ToolExecution() { BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Off); }

    QString execute(const QString &tool, const QByteArray &args)
    {
        return wait(RivuderoToolLoop::execute({tool, Json::parse(args).toObject(), request.origin}, request.host, {})).text;
    }
};

} // namespace

TEST(ToolCatalog, tellsBrainAndUserOfEachToolAndSelectsByExactName)
{
    QSet<QStringView> names;
    for (const BrainTool &tool : BrainTools::all()) {
        SCOPED_TRACE(tool.name.toString().toStdString());
        for (const QStringView name : QList{tool.name} + tool.otherNames) {
            EXPECT_FALSE(names.contains(name));
            names << name;
        }
        EXPECT_FALSE(tool.phrase.isEmpty() || tool.description.isEmpty());
        for (const BrainTool::Parameter &parameter : tool.parameters)
            EXPECT_FALSE(parameter.description.isEmpty()) << parameter.name.toString().toStdString();
    }
    EXPECT_EQ(RivuderoToolLoop::filteredTools(QSet<QString>()).size(), BrainTools::all().size());
    EXPECT_EQ(RivuderoToolLoop::filteredTools(QSet{u"Bash"_s, u"ls"_s}).size(), 0);
    EXPECT_EQ(RivuderoToolLoop::filteredTools(QSet{u"write_file"_s})[0][u"function"][u"parameters"][u"required"],
              (QJsonArray{u"path"_s, u"content"_s}));
}

TEST_F(ToolExecution, everyToolOfTheCatalogHasARow)
{
    for (const QJsonValue &tool : RivuderoToolLoop::tools())
        execute(tool[u"function"][u"name"].toString(), "{}");
    EXPECT_EQ(hostCalls.filter(u"sidecarTool"_s), QStringList());
}

TEST_F(ToolExecution, readsLooselyTypedArguments)
{
    const struct
    {
        QStringView tool;
        const char *args;
        QStringView outcome; ///< what the host is asked, or else the result
    } cases[] = {
        {u"read_session_history", R"({"query":" a ","limit":"25"})", u"sessionHistory(a,25)"},
        {u"read_session_history", R"({"query":" ","limit":"25 "})", u"sessionHistory(-,40)"},
        {u"read_session_history", R"({"query":3,"limit":12.9})", u"sessionHistory(-,12)"},
        {u"read_session_history", R"({"limit":1e300})", u"sessionHistory(-,40)"},
        {u"read_session_history", R"({"limit":4294967297})", u"sessionHistory(-,2147483647)"},
        {u"read_session_logs", R"({"limit":5})", u"sessionHistory(-,40)"},
        {u"read_day_recap", R"({"days_ago":1})", u"dayRecap(1,1)"},
        {u"read_day_recap", R"({"days":"3"})", u"dayRecap(2,3)"},
        {u"continue_session", R"({"query":" ","message":"m","force":"TRUE"})", u"prepareOrder( ,m, force)"},
        {u"continue_session", R"({"query":"q","message":"m","mode":"","force":"yes"})", u"prepareOrder(q,m,)"},
        {u"continue_session", R"({"query":"q","message":["m"]})", u"FAILED: continue_session — continue_session needs query and message."},
        {u"create_folder", R"({"name":" "})", u"FAILED: create_folder — create_folder needs name."},
        {u"arrange_terminals", R"({"scope":"all","detach_tabs":" No"})", u"arrangeTerminals(-,all,0)"},
        {u"arrange_terminals", R"({"detach_tabs":"perhaps"})", u"arrangeTerminals(-,-,-)"},
        {u"configure_open_voice", R"({"voice_backend":"b","tts_profile":"p"})", u"configure(p,-,b,-)"},
        {u"open_url", R"({"target":"","url":"a.example"})",
         u"FAILED: open_path — open_path needs target (URL, file, or folder)."},
        {u"Bash", R"({"cwd":"/"})", uR"(sidecarTool(Bash,{"cwd":"/"},-))"},
        {u"", "{}", u"sidecarTool(,{},-)"},
    };
    for (const auto &[tool, args, outcome] : cases) {
        hostCalls.clear();
        const QString result = execute(tool.toString(), args);
        EXPECT_EQ(hostCalls.value(0, result), outcome.toString());
    }
}

TEST(ToolTable, aNumberIsFilledInAndAMissingValueEmptiesNoField)
{
    ControlledDesk desk;
    const AccessibleElement age = desk.controls.add({.role = u"AXTextField"_s, .title = u"Age"_s, .isEditable = true},
                                                    desk.controls.add({.role = u"AXWindow"_s}));
    const auto fillIn = [&](const QByteArray &args) {
        desk.finish(ToolTable::run({.tool = u"mac_set_field"_s, .args = {Json::parse(args).toObject()}}));
        return desk.controls.at(age).details.value;
    };
    EXPECT_EQ(fillIn(R"({"field":"Age","value":42.5})"), u"42.5"_s);
    EXPECT_EQ(fillIn(R"({"field":"Age"})"), u"42.5"_s);
    EXPECT_EQ(fillIn(R"({"field":"Age","value":""})"), QString());
}

TEST(ToolTable, labelsComeWithAllThatIsWrittenInTheWindow)
{
    ControlledDesk desk;
    const QString letter = u"The leeks have come. "_s.repeated(20) + u"The beans have arived."_s;
    desk.controls.add({.role = u"AXTextArea"_s, .value = letter, .isEditable = true},
                      desk.controls.add({.role = u"AXWindow"_s, .title = u"Letter"_s, .frame = QRectF(0, 0, 800, 600)}));
    EXPECT_TRUE(desk.finish(ToolTable::run({.tool = u"mac_labels"_s})).text.contains(letter));
}

TEST(ToolTable, aTextIsReplacedOnlyIfAllOfItWasShownAndStandsThereStill)
{
    ControlledDesk desk;
    const AccessibleElement window =
        desk.controls.add({.role = u"AXWindow"_s, .title = u"Texts"_s, .frame = QRectF(0, 0, 800, 600)});
    const auto add = [&](const QString &title, const QString &text) {
        return desk.controls.add({.role = u"AXTextArea"_s, .title = title, .value = text, .isEditable = true}, window);
    };
    const auto aims = [&](const QString &title) { return bool(desk.finish(DesktopMacTools::aimToFill(title, {}))); };
    add(u"Letter"_s, u"Dear Ann,\n\nthe beans grow."_s);
    const AccessibleElement mail = add(u"Mail"_s, QString(2, QChar::ObjectReplacementCharacter));
    desk.controls.add({.role = u"AXGroup"_s, .value = u"Dear Bob,"_s}, mail);
    const AccessibleElement last = desk.controls.add({.role = u"AXGroup"_s, .value = u"the beans grow."_s}, mail);
    add(u"Book"_s, u"The beans grow.\n"_s.repeated(400) + u"The end."_s);
    const auto read = [&] { desk.finish(ToolTable::run({.tool = u"mac_labels"_s})); };
    read();
    EXPECT_TRUE(aims(u"Letter"_s));
    EXPECT_TRUE(aims(u"Mail"_s));
    EXPECT_FALSE(aims(u"Book"_s));
    read();
    desk.controls.at(last).details.value += u" Yours, Ann"_s;
    EXPECT_FALSE(aims(u"Mail"_s));
}

TEST(ToolTable, ofTwoChangesToOneTextTheLaterFindsTheOther)
{
    ControlledDesk desk;
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Off);
    const AccessibleElement letter = desk.controls.add(
        {.role = u"AXTextArea"_s, .title = u"Letter"_s, .value = u"Dear An"_s, .isEditable = true},
        desk.controls.add({.role = u"AXWindow"_s, .title = u"Texts"_s}));
    FieldEntry::noteRead({{letter, u"Dear An"_s}});
    const auto asked = desk.finish(DesktopMacTools::aimToFill(u"Letter"_s, {}));
    const PendingInvocation yes{.target = {.identity = asked->window.identity, .text = asked->text}};
    RivuderoToolLoop::Host host;
    host.sessionWorkspace = [] { return QString(); };
    const auto write = [&](const QString &text) {
        return RivuderoToolLoop::execute({.tool = u"mac_set_field"_s,
                                          .args = {{u"field"_s, u"Letter"_s}, {u"value"_s, text}},
                                          .origin = ChatTurnOrigin::LocalTyping,
                                          .approved = yes},
                                         host, {});
    };
    auto one = write(u"Dear Ann"_s), other = write(u"Dear An, bye"_s);
    const QString results = desk.finish(std::move(one)).text + desk.finish(std::move(other)).text;
    EXPECT_TRUE(results.contains("OK:"_L1) && results.contains("holds other text"_L1)) << results.toStdString();
    const bool isOne = results.startsWith("OK:"_L1);
    const QString now = desk.controls.at(letter).details.value;
    EXPECT_EQ(now, isOne ? u"Dear Ann"_s : u"Dear An, bye"_s);
    EXPECT_TRUE(desk.finish(write(now)).text.contains("OK:"_L1)) << "as a page may have written it by itself";
}

TEST(ToolTable, replacesNoFileThatTheUserSavesBeforeHePausesInTyping)
{
    ControlledDesk desk;
    BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Off);
    const QString path = desk.platform.folders.home + u"/saved.txt"_s;
    const auto save = [&] { EXPECT_TRUE(Files::replace(path, "mine")); };
    KeyFocus::shared();
    desk.keys.press(12);
    const QObject user;
    desk.platform.time().after(500ms, &user, save);
    RivuderoToolLoop::Host host;
    host.sessionWorkspace = [] { return QString(); };
    const auto result = desk.finish(RivuderoToolLoop::execute({.tool = u"write_file"_s,
                                                               .args = {{u"path"_s, path}, {u"content"_s, u"new"_s}},
                                                               .origin = ChatTurnOrigin::LocalTyping},
                                                              host, {}));
    EXPECT_TRUE(result.text.contains("was left as it is"_L1)) << result.text.toStdString();
    EXPECT_EQ(Files::read(path), "mine");
}

TEST_F(ToolExecution, anOpenedTerminalTellsTheBrainWhatItDoesNotSee)
{
    EXPECT_TRUE(execute(u"open_terminal"_s, R"({"command":" "})").endsWith(u"use open_grok."));
    EXPECT_TRUE(execute(u"open_terminal"_s, R"({"command":"ls"})").endsWith(u"whether it succeeds."));
    hostResult.action.status = MacActionResult::Status::Failed;
    EXPECT_EQ(execute(u"open_terminal"_s, "{}"), u"FAILED: it — done"_s);
}

TEST_F(ToolExecution, whatIsMissingAfterwardsWasNotMade)
{
    EXPECT_TRUE(execute(u"write_file"_s, R"({"path":"a (2 chars).txt","content":"hi"})").startsWith(u"OK: "));
    EXPECT_EQ(read("project/a (2 chars).txt"), "hi");
    hostResult.action.made = u"/no/such"_s;
    EXPECT_EQ(execute(u"create_folder"_s, R"({"name":"a"})"), u"FAILED: it — path still missing on disk after it: /no/such"_s);
}

TEST_F(ToolExecution, addsToAFileHoweverTheBrainSaysSo)
{
    write("project/list.txt", "milk\n");
    for (const char *args : {R"({"path":"list.txt","content":"oats\n","append":"true"})",
                             R"({"path":"list.txt","content":"rice\n","append":1})"})
        execute(u"write_file"_s, args);
    EXPECT_EQ(read("project/list.txt"), "milk\noats\nrice\n");
}

TEST_F(ToolExecution, actsInTheFolderOrProjectThatTheBrainNames)
{
    QDir().mkpath(inHome("Projects/shop/src"));
    QDir().mkpath(inHome("Projects/api"));
    write("Projects/shop/src/tax.js", "VAT = 19\n");
    write("Projects/shop/package.json", "{}");
    const struct
    {
        QStringView tool;
        const char *args;
        QStringView part;
    } cases[] = {
        {u"read_file", R"({"path":"src/tax.js","cwd":"~/Projects/shop"})", u"VAT = 19"},
        {u"read_file", R"({"path":"shop/src/tax.js"})", u"VAT = 19"},
        {u"grep", R"({"pattern":"vat","cwd":"shop"})", u"1 hit(s)"},
        {u"grep", R"({"pattern":"vat","path":"shed"})", u"FAILED: grep — Path not found: "},
        {u"bash", R"({"command":"ls","cwd":"shop"})", u"src"},
        {u"bash", R"({"command":"cd ~/Projects/shop && ls -1"})", u"src"},
        {u"bash", R"({"command":"cd 'src' && cat tax.js","cwd":"shop"})", u"VAT = 19"},
        {u"bash", R"({"command":"git -C ~/Projects/shop status"})", u"not a git repository"},
        {u"write_file", R"({"path":"shop/src/new.js","content":"new"})", u"/Projects/shop/src/new.js"},
        {u"write_file", R"({"path":"api/new.js","content":"new","cwd":"shop"})", u"/Projects/shop/api/new.js"},
        {u"write_file", R"({"path":"docs/new.md","content":"new"})", u"/project/docs/new.md"},
        {u"open_path", R"({"target":"shop/src/tax.js"})", u"/Projects/shop/src/tax.js"}, // and no page of that name
        {u"open_path", R"({"target":"shop"})", u"/Projects/shop"},
        {u"open_path", R"({"target":"deploy.sh"})", u"FAILED: open_path — Path not found: deploy.sh. A page's address begins with https://"},
    };
    for (const auto &[tool, args, part] : cases) {
        const QString result = execute(tool.toString(), args);
        EXPECT_TRUE(result.contains(part)) << result.toStdString();
    }

    for (const char *command : {"git -C shop version && rm -r build", "cd shop && pwd & rm -r build", "cd shop && pwd; cd - && rm -r build"}) {
        for (const char *folder : {"Projects/build", "Projects/shop/build"})
            QDir().mkpath(inHome(folder));
        execute(u"bash"_s, R"({"cwd":"~/Projects","command":")" + QByteArray(command) + R"("})");
        EXPECT_TRUE(!QFile::exists(inHome("Projects/build")) && QFile::exists(inHome("Projects/shop/build"))) << command;
    }

    QDir().mkpath(inHome("Documents/GitHub/maps"));
    hostCalls.clear();
    execute(u"open_terminal"_s, R"({"cwd":"~/maps"})");
    EXPECT_TRUE(hostCalls.value(0).contains(inHome("Documents/GitHub/maps"))) << hostCalls.join(u' ').toStdString();
}

TEST_F(ToolExecution, aNewFolderLiesInItsParentOrOnTheDesktop)
{
    for (const char *folder : {"Projects/harbour", "Documents"})
        QDir().mkpath(inHome(folder));
    const struct { const char *args, *made; } cases[] = {
        {R"({"name":"docs","parent":"harbour"})", "Projects/harbour/docs"},
        {R"({"name":"harbour/docs"})", "Projects/harbour/docs"},
        {R"({"name":"Taxes/2026","parent":"Documents"})", "Documents/Taxes/2026"},
        {R"({"name":"Taxes/2026"})", "Desktop/Taxes/2026"},
        {R"({"name":"harbour"})", "Desktop/harbour"},
        {R"({"name":"a:b","parent":"~"})", "Desktop/a-b"},
        {R"({"name":"desktop","parent":"~/Projects/harbour"})", "Projects/harbour/desktop"},
        {R"({"name":"~/Projects/new/src"})", "Projects/new/src"},
        {R"({"name":"2026","parent":"Taxes"})", "Desktop/Taxes/2026"},
    };
    for (const auto &[args, made] : cases) {
        hostCalls.clear();
        execute(u"create_folder"_s, args);
        EXPECT_EQ(hostCalls, QStringList{u"createFolder(%1)"_s.arg(inHome(made))});
    }
}

TEST_F(ToolExecution, whereAnAgentWorksGoesBeforeAnOldCopy)
{
    GeneratedHome home(platform.folders.home);
    home.add({.tool = MadeUpSession::Tool::ClaudeCode, .id = u"00000001-0000-4000-8000-000000000000"_s, .folder = inHome("clients/mint"), .lastActive = platform.clock->now()});
    for (const char *folder : {"clients/mint", "Desktop/mint", "Documents"})
        QDir().mkpath(inHome(folder));
    const struct { QString workspace; const char *path; QString file; } cases[] = {
        {inHome("Projects"), "mint/notes.md", inHome("clients/mint/notes.md")},
        {inHome("Desktop"), "mint/notes.md", inHome("clients/mint/notes.md")},
        {inHome("Desktop"), "Documents/packing.md", inHome("Documents/packing.md")},
        {inHome("clients/mint"), "Documents/packing.md", inHome("Documents/packing.md")},
        {inHome("clients/mint"), "src/main.c", inHome("clients/mint/src/main.c")},
    };
    for (const auto &[workspace, path, file] : cases) {
        request.host.sessionWorkspace = [workspace] { return workspace; };
        execute(u"write_file"_s, QByteArray(R"({"path":"%","content":"new"})").replace('%', path));
        EXPECT_TRUE(QFile::exists(file)) << file.toStdString();
        QFile::remove(file);
    }
}

TEST_F(ToolExecution, asksPlayersThemselves)
{
    const TestVariable path("PATH", inHome("bin").toUtf8());
    const auto answerWith = [this](const QByteArray &song) {
        write("bin/playerctl", "#!/bin/sh\n[ \"$1\" = play ] && : >" + inHome("started").toUtf8() + "\necho 'Paused: Video'\necho '" + song + "'\n");
        QFile::setPermissions(inHome("bin/playerctl"), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    };
    answerWith("Playing: Song");
    EXPECT_EQ(execute(u"media_transport"_s, "{}"), u"OK: media_transport — Playing: Song"_s);
    EXPECT_TRUE(execute(u"ensure_media_playing"_s, "{}").startsWith("OK:"_L1));
    EXPECT_FALSE(QFile::exists(inHome("started"))) << "over the song";
    answerWith("Paused: Song");
    EXPECT_EQ(execute(u"media_transport"_s, "{}"), u"OK: media_transport — Paused: Video\nPaused: Song"_s);
    EXPECT_TRUE(execute(u"ensure_media_playing"_s, "{}").startsWith("OK:"_L1));
    EXPECT_TRUE(QFile::exists(inHome("started")));
}

TEST_F(ToolExecution, aNewTimerIsAnnouncedWithTheIdThatCancelsIt)
{
    const QString timer = execute(u"set_timer"_s, R"({"duration_seconds":"300","label":"tea"})");
    EXPECT_TRUE(timer.startsWith(u"OK: set_timer — Timer set for 5 minutes: tea. [id="_s)) << timer.toStdString();
    const QString id = timer.section(u'=', 1).chopped(1);
    execute(u"set_reminder"_s, R"({"delay_seconds":2,"message":"tea"})");
    EXPECT_TRUE(execute(u"list_reminders"_s, "{}").startsWith(u"OK: list_reminders — 2 coming up.\n• reminder tea · 5 seconds [id="_s));

    EXPECT_EQ(execute(u"cancel_reminder"_s, R"({"query":")" + id.left(8).toUtf8() + R"("})"), u"OK: cancel_reminder — Cancelled 1 item(s): tea"_s);
    EXPECT_TRUE(execute(u"cancel_reminder"_s, R"({"query":")" + id.toUtf8() + R"("})").startsWith(u"FAILED: "_s));
    ASSERT_EQ(SpokenScheduleStore::shared().items().size(), 1);
    const QString reminder = execute(u"set_reminder"_s, R"({"delay_seconds":1200,"message":"in 20 minutes"})");
    EXPECT_TRUE(reminder.contains(", once)"_L1)) << "He may have asked for one each day";
    const QDateTime later = platform.time().now().toLocalTime().addDays(40);
    const QByteArray at = later.toString(u"yyyy-MM-dd HH:mm"_s).toUtf8();
    EXPECT_TRUE(execute(u"set_reminder"_s, R"({"at":")" + at + R"(","message":"pay"})").startsWith("OK: "_L1));
    for (const QByteArray &time : {"2001-01-01 15:00", "6:30"}) // or one that may be either half of the day
        EXPECT_TRUE(execute(u"set_reminder"_s, R"({"at":")" + time + R"(","message":"pay"})").startsWith("FAILED: "_L1));
    EXPECT_LE(qAbs(SpokenScheduleStore::shared().items()[2].fireAt.secsTo(later)), 60);
    const QString both = execute(u"cancel_reminder"_s, R"({"query":"reminder"})"); // of three
    EXPECT_TRUE(both.startsWith(u"FAILED: cancel_reminder — None is cancelled yet, as 3 match."_s) && both.count("[id="_L1) == 3) << both.toStdString();
    EXPECT_TRUE(execute(u"cancel_reminder"_s, R"({"query":")" + later.toString(u"MMMM d 'at' HH:mm"_s).toUtf8() + R"("})").endsWith("Cancelled 1 item(s): pay"_L1));
    EXPECT_TRUE(execute(u"cancel_reminder"_s, "{}").startsWith(u"FAILED: cancel_reminder — None is cancelled yet, as 2 match."_s));
    for (const QByteArray &args : {"{}", R"({"duration_seconds":0,"seconds":90})", R"({"duration_seconds":90000000})"})
        EXPECT_TRUE(execute(u"set_timer"_s, args).startsWith(u"FAILED: set_timer — "_s)) << args.data();
}
