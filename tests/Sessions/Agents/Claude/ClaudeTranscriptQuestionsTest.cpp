#include "Sessions/Agents/Claude/ClaudeTranscriptQuestions.h"

#include "Support.h"

using namespace Qt::StringLiterals;

namespace {

QByteArray line(const QByteArray &role, const QByteArray &content, const QByteArray &members = {})
{
    return '{' + members + R"("type":")" + role + R"(","message":{"content":)" + content + "}}\n";
}

/// "> " before the user's lines, "? " before questions that wait for an answer.
QString chatOf(const QByteArray &jsonl)
{
    QStringList lines;
    for (const SessionChatMessage &message : ClaudeTranscriptQuestions::parse(jsonl).messages)
        lines << (message.isUser ? u"> "_s : message.pendingBlockingTool ? u"? "_s : QString()) + message.text;
    return lines.join(u'|');
}

} // namespace

TEST(ClaudeTranscriptQuestions, showsAQuestionUntilItIsAnsweredOrTheAgentGoesOn)
{
    const QByteArray ask = R"({"type":"tool_use","id":"q1","name":"AskUserQuestion","input":{"questions":[{"question":"Which?"},{"question":" When? "}]}})";
    const QByteArray other = R"({"type":"tool_use","id":"t1","name":"Bash"})";
    const QByteArray asked = line("assistant", '[' + ask + ']');
    const auto result = [](const QByteArray &id) { return line("user", R"([{"type":"tool_result","tool_use_id":")" + id + R"("}])"); };
    const struct { QByteArray jsonl; QString chat; } cases[] = {
        {asked, u"? Which?\nWhen?"_s},
        {asked + result("q1"), {}},
        {asked + result("t1"), u"? Which?\nWhen?"_s},
        {result("q1") + asked, u"? Which?\nWhen?"_s},
        {asked + line("assistant", '[' + other + ']'), {}},
        {line("assistant", '[' + ask + ',' + other + R"(,{"text":"On."}])"), u"On."_s},
        {line("assistant", '[' + other + ',' + ask + R"(,{"text":"First."}])"), u"? First.\nWhich?\nWhen?"_s},
        {line("assistant", R"([{"type":"tool_call","name":"ask_user","questions":["A?","B?"]}])") + result(""), u"? A?\nB?"_s},
        {line("assistant", R"([{"type":"tool_use","name":"ExitPlanMode","input":{}}])"), u"? Approve this plan before I continue?"_s},
        {line("assistant", R"([{"type":"tool_use","id":"q2","name":"AskUserQuestion","input":{"questions":[{"question":"Round how?","options":[{"label":"Up","description":"Away from zero"},{"label":"Nearest"}]}]}}])"),
         u"? Round how?\n- Up\n- Nearest"_s},
        {line("assistant", '[' + ask + ",7]"), {}},
    };
    for (const auto &[jsonl, chat] : cases)
        EXPECT_EQ(chatOf(jsonl), chat) << jsonl.toStdString();
}

TEST(ClaudeTranscriptQuestions, knowsTheCallsThatMayWaitForAnApproval)
{
    const auto call = [](const QByteArray &id, const QByteArray &name, const QByteArray &input) {
        return line("assistant", R"([{"type":"tool_use","id":")" + id + R"(","name":")" + name + R"(","input":{)" + input + "}}]");
    };
    const QByteArray test = call("a", "Bash", R"("command":"npm test","description":"Test")");
    const QByteArray result = line("user", R"([{"type":"tool_result","tool_use_id":"a"}])");
    const struct { QByteArray jsonl; QString words; } cases[] = {
        {test, u"Bash\nTest\nnpm test"_s},
        {test + result, {}},
        {test + call("b", "Bash", R"("command":"make")"), u"Bash\nTest\nnpm test\n\nBash\nmake"_s},
        {test + line("user", R"("Go on.")") + call("b", "Bash", R"("command":"make")"), u"Bash\nmake"_s},
        {test + call("b", "ExitPlanMode", {}), {}},
        {test + result + call("b", "Write", R"("content":"1","file_path":"/a.py")"), u"Write\n/a.py\n1"_s},
        {call("b", "Edit", R"("replace_all":false,"new_string":"c","old_string":"a\nb","file_path":"/a.py")"), u"Edit\n/a.py\n-a\n-b\n+c"_s},
        {call("b", "mcp__tracker__close", R"("id":7,"labels":["old"],"note":"Done")"), u"mcp__tracker__close\nid: 7\nlabels: [\"old\"]\nnote: Done"_s},
    };
    for (const auto &[jsonl, words] : cases)
        EXPECT_EQ(ClaudeTranscriptQuestions::parse(jsonl).openCalls, words) << jsonl.constData();
}

TEST(ClaudeTranscriptQuestions, keepsTheLastThreeLinesThatSomebodySaid)
{
    const QByteArray jsonl = "cut off\"}}\n" + line("user", R"("one")") + line("assistant", R"("two")") + line("user", R"(" three ")")
        + line("assistant", R"([{"type":"thinking"},{"type":"x","output":{"text":"four"}}])") + line("system", R"("no")")
        + line("user", R"("no")", R"("isMeta":true,)") + line("user", R"("no")", R"("isCompactSummary":true,)")
        + line("user", R"("<command-name>/model</command-name>")") + line("user", R"("<bash-stdout>a.txt</bash-stdout>")") + line("user", R"([{"text":"[Request interrupted by user]"}])")
        + R"({"type":"user","message":{"content":"half writ)";
    EXPECT_EQ(chatOf(jsonl), u"two|> three|four"_s);
}

TEST(ClaudeTranscriptQuestions, hasThePromptThatLiesFartherBack)
{
    const QByteArray repeated = R"({"type":"last-prompt","lastPrompt":"fix it"})" "\n", said = line("assistant", R"("one")");
    const struct { QByteArray jsonl; QString chat; } cases[] = {
        {repeated, u"> fix it"_s},
        {said + said + said + repeated, u"> fix it|one|one"_s},
        {line("user", R"("fix it all")") + said + repeated, u"> fix it all|one"_s},
    };
    for (const auto &[jsonl, chat] : cases)
        EXPECT_EQ(chatOf(jsonl), chat);
}

TEST(ClaudeTranscriptQuestions, takesTheFirstRealModel)
{
    const auto model = [](const QByteArray &name) { return R"({"message":{"role":"assistant","model":")" + name + "\"}}\n"; };
    EXPECT_EQ(ClaudeTranscriptQuestions::parse(model("<synthetic>") + model(" opus ") + model("haiku")).model, u"opus"_s);
    EXPECT_FALSE(ClaudeTranscriptQuestions::parse(model("")).model);
}
