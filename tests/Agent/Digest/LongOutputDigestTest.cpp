#include "Agent/Digest/LongOutputDigest.h"

#include "Agent/Digest/DigestWalkthroughCommands.h"
#include "Agent/Digest/LongOutputDigestPipeline.h"
#include "Settings/ToolSettings.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using LongOutputDigestPipeline::present;

TEST(LongOutputDigest, picksFromProse)
{
    const TestPlatform platform;
    const OutputDigest digest = LongOutputDigest::build(u"- ## The cache holds forty entries.\n"
                                                        "2) the cache holds FORTY entries\n"
                                                        "- short\n"
                                                        "Detail 3: you should skip this padding line entirely\n"
                                                        "* Findings — none that we should mention\n"
                                                        "• The index is rebuilt nightly\n"
                                                        "- The parser is written by hand\n"
                                                        "We should add a limit to the queue soon. However the old format is unclear to all!"
                                                        "\n---\n## Full output\n- You must not get this far down"_s, 10, 4000);
    EXPECT_EQ(digest.displayMarkdown(), u"# Digest\n\n## Key points\n- The cache holds forty entries.\n- The index is rebuilt nightly\n"
                                        "- The parser is written by hand\n\n"
                                        "_Say “show full details” or “read full details” for the complete answer._"_s);
    EXPECT_EQ(digest.spokenWalkthrough(), u"The cache holds forty entries. The index is rebuilt nightly. "
                                          "Say expand for full details."_s);
    EXPECT_EQ(OutputDigest::fromJson(digest.toJson()), digest);
}

TEST(LongOutputDigest, leavesNamesAndCodeWhole)
{
    const TestPlatform platform;
    const OutputDigest digest = LongOutputDigest::build(
        u"The reader in parser.cpp skips rows that e.g. have no time. If `app.json` lacks a zone, version 2.1 is a risk! "
        "It then logs `warning(\"the route failed. You must fix it\")` for each row."_s, 10, 4000);
    EXPECT_EQ(digest.summary, (QStringList{u"The reader in parser.cpp skips rows that e.g. have no time"_s,
                                           u"If `app.json` lacks a zone, version 2.1 is a risk"_s,
                                           u"It then logs `warning(\"the route failed. You must fix it\")` for each row"_s}));
    EXPECT_TRUE(digest.spokenWalkthrough().contains("If app.json lacks"_L1));
}

TEST(LongOutputDigest, takesThePlaceOnlyOfLongRepliesWithSomethingToPick)
{
    const TestPlatform platform;
    const TurnAnswer barren{u"ab. "_s.repeated(650)};
    EXPECT_EQ(present(barren), barren);

    const QString reply = u"- The index is rebuilt nightly\n"_s + QString(4000, u'x');
    EXPECT_TRUE(present({reply}).above.startsWith("# Digest"_L1));
    EXPECT_EQ(present({reply}).display, reply);
    EXPECT_EQ(present({reply}, {.skipDigest = true}), TurnAnswer{reply});
    EXPECT_TRUE(present({reply}, {.isBeingRead = true}).above.isEmpty());
    BrillhavenSettings::digestReadMode.set(BrillhavenSettings::DigestReadMode::FullFirst);
    EXPECT_TRUE(present({reply}).below.startsWith("---\n# Digest"_L1));
}

TEST(DigestWalkthroughCommands, takeOnlyWhatIsAboutTheLastAnswer)
{
    using enum DigestWalkthroughCommand;
    const struct { std::optional<DigestWalkthroughCommand> command; QList<const char *> sentences; } cases[] = {
        {ReadFull, {"Read full details", "expand"}},
        {ShowFull, {"can you expand this?", "the full answer please"}},
        {SkipSummary, {"skip the summary", "don't summarize the next answer"}},
        {Walkthrough, {"could you walk me through this?"}},
        {KeyPoints, {"what are the key points?", "just the key points of your last answer"}},
        {Summarize, {"summarize this!", "give me a quick summary please", "the short version"}},
        {{}, {"summarize", "why has the universe expanded so quickly", "expand it to 500 words", "walk me through this tweet",
              "walk me through a rebase", "key points on x.com", "summarize this file: notes.txt", "show everything in my downloads", "show me everything", "show me the full output"}},
    };
    for (const auto &[command, sentences] : cases) {
        for (const char *sentence : sentences)
            EXPECT_EQ(DigestWalkthroughCommands::parse(QString::fromUtf8(sentence)), command) << sentence;
    }
}
