#include "Sessions/Discovery/Transcripts.h"

#include "Platform/Json.h"

#include "Support.h"
#include "TestScan.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace Transcripts;

TEST(Transcripts, takeTheWordsOfAContent)
{
    const struct { QByteArray json; QString text; } cases[] = {
        {R"(["  hi \n"])", u"hi"_s},
        {R"([[{"text":"a"},{"type":"x","output":{"text":"b"},"text":"no"},{"type":"y"},{"type":"z","text":"c"}]])", u"a\nb\nc"_s},
        {R"([{"text":"a"}])", {}},
        {R"([[1,"a"]])", {}},
    };
    for (const auto &[json, text] : cases)
        EXPECT_EQ(extractTextContent(Json::parse(json)[0]), text);
}

TEST(Transcripts, encodeAFolderBothWays)
{
    EXPECT_EQ(claudeProjectDirEncoded(u"/tmp/My a.b_c/é🍅"_s), u"-tmp-My-a.b_c---"_s);
    EXPECT_EQ(strictlyEncoded(u"/tmp/My a.b_c/é"_s), u"-tmp-My-a-b-c--"_s);
}

TEST(Transcripts, leaveOutFilesFromBeforeAProcess)
{
    TestScan desk;
    desk.write(u"old.jsonl"_s, "", 90s);
    const QString newest = desk.write(u"new.jsonl"_s, "", 60s);
    desk.write(u"notes.txt"_s, "");
    QFile::link(u"loop.jsonl"_s, desk.home + u"/loop.jsonl"_s);
    const StampedFile folder = StampedFile::at(desk.home).value();
    EXPECT_EQ(findMostRecentJSONLFile(desk.context(), folder, desk.ago(51s)).value().path, newest);
    EXPECT_FALSE(findMostRecentJSONLFile(desk.context(), folder, desk.ago(49s)));
}
