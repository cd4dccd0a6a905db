#include "Agent/Tools/ToolExecution.h"

#include "Agent/Tools/ToolCatalog.h"
#include "Agent/Tools/ToolResultVerification.h"
#include "Settings/ToolSettings.h"

#include "Agent/Loop/ScriptedTurn.h"

using namespace Qt::StringLiterals;

namespace {

struct ToolExecution : ScriptedTurn
{
    ToolExecution() { BrillhavenSettings::toolApprovalPosture.set(BrillhavenSettings::ToolApprovalPosture::Off); }

    QString execute(const QString &tool, const QByteArray &args)
    {
        return wait(RivuderoToolLoop::execute({tool, Json::parse(args).toObject(), request.origin}, request.host, {}));
    }
};

} // namespace

TEST(ToolCatalog, isWholeAndSelectsByExactName)
{
    QMap<QString, int> totals;
    for (const QJsonValue &tool : RivuderoToolLoop::tools()) {
        const QJsonObject schema = tool[u"function"][u"parameters"].toObject();
        totals[u"required"_s] += schema.contains(u"required");
        for (const QJsonValue &property : schema[u"properties"].toObject())
            ++totals[property[u"type"].toString()];
    }
    EXPECT_EQ(totals, (QMap<QString, int>{{u"required"_s, 22}, {u"string"_s, 85}, {u"integer"_s, 16}, {u"boolean"_s, 12}}));

    EXPECT_EQ(RivuderoToolLoop::filteredTools(QSet<QString>()).size(), 56);
    EXPECT_EQ(RivuderoToolLoop::filteredTools(QSet{u"Bash"_s, u"ls"_s}).size(), 0);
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
        {u"continue_session", R"({"query":" ","message":"m","force":"TRUE"})", u"continueSession( ,m,paste,1)"},
        {u"continue_session", R"({"query":"q","message":"m","mode":"","force":"yes"})", u"continueSession(q,m,,0)"},
        {u"continue_session", R"({"query":"q","message":["m"]})", u"continue_session needs query and message."},
        {u"create_folder", R"({"name":" "})", u"create_folder needs name."},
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

TEST_F(ToolExecution, onlyAnOpenedBareTerminalGetsTheNote)
{
    EXPECT_TRUE(execute(u"open_terminal"_s, R"({"command":" "})").endsWith(u"use open_grok."));
    EXPECT_EQ(execute(u"open_terminal"_s, R"({"command":"ls"})"), u"OK: it — done"_s);
    hostResult.action.status = MacActionResult::Status::Failed;
    EXPECT_EQ(execute(u"open_terminal"_s, "{}"), u"FAILED: it — done"_s);
}

TEST_F(ToolExecution, verificationLooksWhereTheToolHasWritten)
{
    const QString written = execute(u"write_file"_s, R"({"path":"a (2 chars).txt","content":"hi","cwd":"/"})");
    EXPECT_EQ(read("project/a (2 chars).txt"), "hi");
    const struct
    {
        QString tool, result, note;
    } cases[] = {
        {u"write_file"_s, written, {}},
        {u"edit"_s, u"OK: write_file — /no/such (2 chars)"_s,
         u"VERIFICATION: path still missing on disk after edit: /no/such"_s},
        {u"create_folder"_s, u"OK already exists (directory): /usr"_s, {}},
        {u"create_folder"_s, u"OK created: /no/such"_s, u"VERIFICATION: folder not found after create_folder: /no/such"_s},
        {u"open_url"_s, u"Launched the page"_s,
         u"VERIFICATION: open_url result did not look like a successful open — confirm UI."_s},
        {u"open_url"_s, ToolApprovalGate::blockedMessage(u"open_url"_s, u"needs approval"_s), {}},
        {u"continue_session"_s, u"PARTIAL: Clipboard only"_s,
         u"VERIFICATION: paste method was clipboard-only — do not claim live Cursor handoff."_s},
    };
    for (const auto &[tool, result, note] : cases)
        EXPECT_EQ(ToolResultVerification::verify(tool, {}, result).value_or(QString()), note) << result.toStdString();
}
