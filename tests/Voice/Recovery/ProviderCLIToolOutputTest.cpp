#include "Voice/Recovery/ProviderCLIToolOutput.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

/// The call on one line, without its mark and with "H" for the home folder.
static QString recovered(const QString &reply, const QString &request)
{
    const TestPlatform platform;
    QDir(platform.folders.home).mkpath(u"Desktop/Invoices"_s);
    const BrainMessage message{.text = u"## USER\n"_s + request};
    const auto [content, calls] = ProviderCLIToolOutput::textRecovery(reply, {message});
    EXPECT_EQ(content, calls.isEmpty() ? reply : QString());
    if (calls.isEmpty())
        return {};
    QString line = QStringList{calls[0].id, calls[0].name, calls[0].argumentsJSON}.join(u' ');
    EXPECT_TRUE(line.contains(uR"("__bh_recovered":true)"));
    return line.remove(uR"("__bh_recovered":true,)"_s).replace(platform.folders.home, u"H"_s);
}

TEST(ProviderCLIToolOutput, takesOneHarmlessCallThatIsTheWholeReply)
{
    const QString read = uR"({"name":"Read","input":{"file_path":"a","limit":3}})"_s;
    const QString write = uR"({"tool":"write","arguments":{"path":"documents/n.txt","text":"%1"}})"_s;
    const struct
    {
        QString reply, call;
    } cases[] = {
        {read, uR"(call_0 read_file {"path":"a"})"_s},
        {read.mid(1).chopped(1), uR"(call_0 read_file {"path":"a"})"_s},
        {uR"({"tool_calls":[{"id":"x","function":{"name":"mkdir","arguments":"{\"path\":\"A\"}"}}]})"_s,
         uR"(x create_folder {"name":"A","parent":"H/Desktop"})"_s},
        {uR"({"type":"m","parts":[{},{"tool":"grep","state":{"input":{"path":"p"}}},{"tool":"Grep","input":{"path":"p"}}]})"_s,
         uR"(call_1 grep {"path":"p","pattern":"p"})"_s},
        {write.arg(u" hi "), uR"(call_0 write_file {"content":"hi","path":"H/Documents/n.txt"})"_s},
        {write.arg(QString(4001, u'a')), {}},
        {uR"({"tool_calls":[%1,%1]})"_s.arg(read), {}},
        {uR"({"name":"read_file","arguments":{}})"_s, {}},
        {uR"({"name":"read_file","subtype":"completed","arguments":{"path":"a"}})"_s, {}},
        {uR"({"name":"edit","arguments":{"path":"a"}})"_s, {}},
        {uR"({"name":"bash","arguments":{"command":"ls"}})"_s, {}},
        {u"Try "_s + read, {}},
        {u"<tool_call>\n%1\n</tool_call>"_s.arg(read), uR"(call_0 read_file {"path":"a"})"_s},
        {u"```json\n%1\n```"_s.arg(read), uR"(call_0 read_file {"path":"a"})"_s},
        {u"[TOOL_CALLS] [%1]"_s.arg(read), uR"(call_0 read_file {"path":"a"})"_s},
        {uR"([TOOL_CALLS]read_file[ARGS]{"path":"a"})"_s, uR"(call_0 read_file {"path":"a"})"_s},
        {uR"(<|python_tag|>{"name":"read_file","parameters":{"path":"a"}}<|eom_id|>)"_s, uR"(call_0 read_file {"path":"a"})"_s},
        {uR"(<function=read_file>{"path":"a"}</function>)"_s, uR"(call_0 read_file {"path":"a"})"_s},
        {u"<tool_call>\n<function=read_file>\n<parameter=path>\na\n</parameter>\n</function>\n</tool_call>"_s,
         uR"(call_0 read_file {"path":"a"})"_s},
        {u"<tool_call>read_file\n<arg_key>path</arg_key>\n<arg_value>a</arg_value>\n</tool_call>"_s,
         uR"(call_0 read_file {"path":"a"})"_s},
        {uR"(<function_calls><invoke name="read_file"><parameter name="path">a</parameter></invoke></function_calls>)"_s,
         uR"(call_0 read_file {"path":"a"})"_s},
        {uR"(<|tool_calls_section_begin|><|tool_call_begin|>functions.read_file:0<|tool_call_argument_begin|>{"path":"a"}<|tool_call_end|><|tool_calls_section_end|>)"_s,
         uR"(call_0 read_file {"path":"a"})"_s},
        {u"<｜tool▁calls▁begin｜><｜tool▁call▁begin｜>function<｜tool▁sep｜>read_file\n```json\n{\"path\":\"a\"}\n```<｜tool▁call▁end｜><｜tool▁calls▁end｜>"_s,
         uR"(call_0 read_file {"path":"a"})"_s},
        {u"```python\nprint({})\n```"_s, {}},
    };
    for (const auto &[reply, call] : cases)
        EXPECT_EQ(recovered(reply, u"hello"_s), call) << reply.left(200).toStdString();
}

TEST(ProviderCLIToolOutput, makesTheCallThatTheUserPlainlyAskedFor)
{
    const struct
    {
        QString request, call, reply = u"Done!"_s;
    } cases[] = {
        {u"make a folder called Reports on my desktop"_s, uR"(nl_folder create_folder {"name":"Reports","parent":"H/Desktop"})"_s},
        {u"Add a directory named 'Q3 in review' to downloads"_s,
         uR"(nl_folder create_folder {"name":"Q3 in review","parent":"H/Downloads"})"_s},
        {u"create a file called plan.md in documents"_s, uR"(nl_file write_file {"content":"","path":"H/Documents/plan.md"})"_s},
        {u"How do I make a folder called X"_s, {}},
        {u"make a folder called X?"_s, {}},
        {u"make a folder called new"_s, {}},
        // Only the brain can do these, and it may have to ask.
        {u"create a file called plan.md with our plan"_s, {}},
        {u"make a folder called docs in harbour"_s, {}},
        {u"tell Claude to create a file called plan.md"_s, {}},
        {u"create a file called plan.md"_s, {}, u"What should stand in it?"_s},
        {u"make a file called ../.bashrc"_s, {}},
        {u"make a folder called Invoices"_s, {}, u"There is a folder Invoices already."_s},
        {u"make a folder called X"_s, {}, u"Working\r{\"item\":{\"type\":\"command_execution\"}}\nDone"_s},
    };
    for (const auto &[request, call, reply] : cases)
        EXPECT_EQ(recovered(reply, request), call) << request.toStdString();
}
