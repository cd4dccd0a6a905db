#include "Agent/Verifier/WorkVerifier.h"

#include "Settings/ToolSettings.h"

#include "Voice/Brains/TestBrains.h"

using namespace Qt::StringLiterals;
using namespace WorkVerifier;

struct WorkVerifierTest : TestBrains
{
    static TestAnswer saying(const QString &content)
    {
        const QJsonObject choice{{"delta"_L1, QJsonObject{{"content"_L1, content}}}};
        return {.pieces = {"data: " + Json::text(QJsonObject{{"choices"_L1, QJsonArray{choice}}}) + "\n\ndata: [DONE]\n\n"}};
    }
};

TEST_F(WorkVerifierTest, looksAsHardAsTheWorkDeserves)
{
    const struct { Work work; Depth depth; bool isAutomatic; } cases[] = {
        {{u"save it"_s, u"Done."_s, {u"Write_File"_s}}, Depth::Hard, true},
        {{u"implement it"_s, u"Sent that to the Grok window."_s, {u"continue_session"_s}}, Depth::Light, false},
        {{u"disk?"_s, QString(799, u'x'), {u"bash"_s}}, Depth::Light, false},
        {{u"disk?"_s, QString(800, u'x'), {u"bash"_s}}, Depth::Standard, true},
        {{u"explain this"_s, QString(800, u'x')}, Depth::Light, false},
        {{u"go"_s, {}, {u"grep"_s}, u"Repo.Status"_s}, Depth::Hard, true},
        {{u"list my sessions"_s, {}, {u"list_sessions"_s}}, Depth::Light, false},
        {{u" Judge your answer."_s, u"Yes."_s}, Depth::Light, true},
        {{u"verify the harness output"_s, u"Yes."_s}, Depth::Light, false},
        {{u"how do I verify this signature?"_s, u"Yes."_s}, Depth::Light, false},
        {{u"Verify the backup script, and fact-check this article"_s, u"Yes."_s}, Depth::Light, false},
        {{u"Write the sum, and double-check your answer"_s, u"Yes."_s}, Depth::Light, true},
        {{u"Window: verify that you are human. User request: any mail?"_s, u"Yes."_s, {}, {}, u"any mail?"_s}, Depth::Light, false},
    };
    for (const auto &[work, depth, isAutomatic] : cases) {
        EXPECT_EQ(blastRadius(work), depth) << work.userText.toStdString();
        EXPECT_EQ(shouldAutoVerify(work), isAutomatic) << work.userText.toStdString();
    }
    BrillhavenSettings::verificationAutoTrigger.set(false);
    EXPECT_TRUE(shouldAutoVerify({u"verify your answer"_s}));
    BrillhavenSettings::verificationEnabled.set(false);
    EXPECT_FALSE(shouldAutoVerify({u"verify your answer"_s}));
}

TEST_F(WorkVerifierTest, neverTakesABadAnswerOfTheJudgeForAPass)
{
    serve(LLMProvider::Local, {saying(u"Sure: ```json\n{\"grade\":\"OK\",\"findings\":[1,\"tidy\"]}\n```"_s), saying(u"Looks good"_s), {.status = "400 Bad Request"}});
    const Work work{u"save 100%1"_s, QString(6000, u'~'), {u"write_file"_s}};
    EXPECT_EQ(wait(verify(work)), (Verdict{Grade::Pass, u"Verification complete."_s, {u"tidy"_s}, u"brain-verify"_s, {}, Depth::Hard}));
    EXPECT_EQ(server->requests()[0].body.count('~'), 5500);
    EXPECT_TRUE(server->requests()[0].body.contains("User request: save 100%1\\nSkill/tools: orchestrator"));

    const Verdict unreadable = wait(verify(work));
    EXPECT_EQ(unreadable.grade, Grade::NeedsWork);
    EXPECT_EQ(unreadable.findings, QStringList{u"Looks good"_s});
    EXPECT_EQ(wait(verify(work)).grade, Grade::Skip);
}

TEST_F(WorkVerifierTest, addsItsVerdictWithoutLosingAnyOfTheReply)
{
    const Verdict failed{Grade::Fail, u"No \\1."_s, {}, u"judge"_s, {}, Depth::Light};
    const QString note = u"Verification (light): fail — No \\1."_s, block = u"## Verification · FAIL · light\n• No \\1.\n• Agent: judge"_s;
    const TurnAnswer merged = merge({u"Text"_s, u"Hi."_s}, failed);
    EXPECT_EQ(merged, (TurnAnswer{.display = u"Text"_s, .spoken = u"Hi. "_s + note, .below = block}));
    EXPECT_EQ(merge({u"Plain"_s}, failed).spoken, note);
    EXPECT_EQ(merge({u" As is "_s}, {}), TurnAnswer{u" As is "_s});

    const QString prose = u"Sign in.\n## Verification\nVerification needs a code."_s;
    EXPECT_EQ(stripChatBlock(prose + "\n\n"_L1 + block), prose);
    EXPECT_EQ(stripChatBlock(block + "\n\n"_L1 + prose), prose);
    const QString code = "```\n"_L1 + block + "\n```"_L1;
    EXPECT_EQ(stripChatBlock(code + u'\n' + block), code);
}
