#include "Hands/SkillReceipt.h"

#include "Hands/CliHand.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(SkillReceipt, sumsItselfUp)
{
    SkillReceipt receipt{.status = SkillReceipt::Status::Blocked, .skillId = u"skill.a"_s, .speak = u"No."_s};
    EXPECT_EQ(receipt.macActionLine(), u"BLOCKED: skill.a — No."_s);
    receipt.evidence = {{u"b"_s, u"2"_s}, {u"a"_s, u"1"_s}};
    receipt.recovery = u"Settings"_s;
    EXPECT_EQ(receipt.macActionLine(), u"BLOCKED: skill.a — No. recovery=Settings [a=1 b=2]"_s);
    EXPECT_EQ(SkillReceipt::receiptFooter(receipt.evidence), u"\n\n---\nReceipt · a 1 · b 2"_s);
}

TEST(CliHand, failsOnlyIfTheProgramHasNothingToSay)
{
    const TestPlatform platform;
    const std::pair<QString, QString> cases[] = {
        {u"echo out; echo error >&2"_s, u"0 out\n"_s},
        {u"echo out; echo error >&2; exit 1"_s, u"1 out\n\nerror\n"_s},
        {u"echo error >&2; exit 2"_s, u"error\n"_s},
        {u"printf '\\377'; exit 3"_s, u"exit 3"_s},
    };
    for (const auto &[line, expected] : cases) {
        const auto result = wait(CliHand::runProcess({u"/bin/sh"_s, {u"-c"_s, line}}));
        EXPECT_EQ(result ? u"%1 %2"_s.arg(result->status).arg(result->text) : result.error(), expected);
    }
}
