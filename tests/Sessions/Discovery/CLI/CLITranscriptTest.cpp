#include "Sessions/Discovery/CLI/CLITranscript.h"

#include "Sessions/Agents/Codex/CodexTranscript.h"
#include "Sessions/Agents/Pi/PiTranscript.h"

#include "Home/GeneratedHome.h"
#include "Support.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

TEST(CLITranscript, hasTheLastPromptHoweverMuchTheAgentHasReadOrSaidSince)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.jsonl"_s);
    const struct { CLITranscript (*read)(const QString &); QByteArray beginning; } tools[] = {
        {CodexTranscript::read, R"({"type":"response_item","payload":{"type":"message",)"},
        {PiTranscript::read, R"({"type":"message","message":{)"},
    };
    for (const auto &[read, beginning] : tools) {
        const auto line = [&](const QByteArray &role, const QByteArray &text) {
            return beginning + R"("role":")" + role + R"(","content":")" + text + "\"}}\n";
        };
        const QByteArray prompt = line("user", "fix it"), said = line("assistant", "one");
        for (const QByteArray &since : {line("tool", QByteArray(200'000, 'x')) + said, said.repeated(9)}) {
            GeneratedHome::write(path, line("user", "before") + prompt + since);
            const CLITranscript transcript = read(path);
            ASSERT_FALSE(transcript.messages.isEmpty());
            EXPECT_EQ(transcript.messages.constFirst().text, u"fix it"_s);
            EXPECT_EQ(transcript.messages.constLast().text, u"one"_s);
        }
        GeneratedHome::write(path, line("assistant", QByteArray(3000, 'x') + " Push it?"));
        EXPECT_TRUE(read(path).messages.value(0).text.endsWith("x Push it?"_L1)) << "else nobody is told that it waits";
    }
}

TEST(CLITranscript, endsWithWhatMadeTheTurnFail)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.jsonl"_s);
    const struct { CLITranscript (*read)(const QString &); QByteArray end; } tools[] = {
        {CodexTranscript::read, R"({"type":"event_msg","payload":{"type":"task_complete","error":{"message":"Limit reached"}}})"},
        {PiTranscript::read, R"({"type":"message","message":{"role":"assistant","content":[],"stopReason":"error","errorMessage":"Limit reached"}})"},
    };
    for (const auto &[read, end] : tools) {
        GeneratedHome::write(path, end + '\n');
        const CLITranscript transcript = read(path);
        ASSERT_EQ(transcript.messages.size(), 1);
        EXPECT_EQ(transcript.messages[0].text, u"Limit reached"_s);
    }
}
