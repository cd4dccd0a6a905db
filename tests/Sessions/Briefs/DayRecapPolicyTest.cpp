#include "Sessions/Briefs/DayRecapPolicy.h"

#include "Platform/Storage/Files.h"

#include "Support.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;
using namespace DayRecapPolicy;

TEST(DayRecapPolicy, joinsChunksWithTheirBlanksFromATailCutAnywhere)
{
    const auto chunk = [](const char *kind, const char *text, const char *time) {
        return R"({"timestamp":)"_ba + time + R"(,"params":{"update":{"sessionUpdate":")" + kind + R"(","content":{"text":")" + text + "\"}}}}\n";
    };
    const QByteArray rows = "é\"}\n"_ba + R"({"type":"User","content":[{"text":"fix"},{"text":"it"}],"time":1718000000})" + "\n"
        + chunk("agent_message_chunk", "Hello", "1718000010") + chunk("agent_message_chunk", " ", "1718000010.5")
        + chunk("agent_message_chunk", "world ", "1718000011") + chunk("User", "no", "1718000012")
        + chunk("agent_message", "Later", "1718000013") + chunk("user", "when?", "86400");
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"updates.jsonl"_s);
    ASSERT_TRUE(Files::replace(path, rows));

    const auto at = [](int second) { return QDateTime::fromSecsSinceEpoch(1718000000 + second, Qt::UTC); };
    const QList<TimedLine> lines = timedLines(path, rows.size() - 1);
    EXPECT_EQ(lines, (QList<TimedLine>{{true, u"fix it"_s, at(0)}, {false, u"Hello world"_s, at(11)}, {false, u"Later"_s, at(13)}}));
    EXPECT_EQ(linesInWindow(lines, at(0), 2), lines.last(2));
    EXPECT_TRUE(linesInWindow(lines, at(1), 9).isEmpty());
}

TEST(DayRecapPolicy, readsOnlyWhatIsSurelyATime)
{
    const struct { QJsonValue value; qint64 milliseconds; } cases[] = {
        {1718000000123.0, 1718000000123}, {u"1718000000"_s, 1718000000000}, {u"2024-06-10T08:13:20.5+02:00"_s, 1718000000500},
        {1e9, 0}, {1e300, 0}, {u" 1718000000"_s, 0}, {u"2024-06-10T06:13:20"_s, 0}, {u"2024-06-10"_s, 0},
    };
    for (const auto &[value, milliseconds] : cases) {
        const auto time = parseTimestamp(value);
        EXPECT_EQ(time ? time->toMSecsSinceEpoch() : 0, milliseconds) << value.toVariant().toString().toStdString();
    }
}
