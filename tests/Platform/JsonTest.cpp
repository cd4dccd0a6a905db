#include "Platform/Json.h"
#include "Platform/Storage/JsonLines.h"

#include "Support.h"

using namespace Qt::StringLiterals;

namespace {

struct Pair
{
    QString find;
    std::optional<int> uses;

    static std::optional<Pair> fromJson(const QJsonObject &object)
    {
        Pair pair;
        if (!Json::read(object, "find"_L1, pair.find, "uses"_L1, pair.uses))
            return std::nullopt;
        return pair;
    }
    QJsonObject toJson() const { return {{"find"_L1, find}, {"uses"_L1, Json::from(uses)}}; }
};

} // namespace

TEST(Json, takesOnlyAWholeObjectOrList)
{
    for (const char *text : {"", "5", "{", "[1] x", "[1][]", "[1,]", "[NaN]", "[1e999]", "[\"\xff\"]"})
        EXPECT_TRUE(Json::parse(text).isUndefined()) << text;
    EXPECT_TRUE(Json::parse(QByteArray(100000, '[')).isUndefined());
    EXPECT_EQ(Json::parse(" {\"a\":1,\"a\":2}\r\n")["a"_L1], QJsonValue(2));
}

TEST(Json, repairsHalfCharactersSoThatSearchesWork)
{
    const struct { const char *json; QString text; } cases[] = {
        {R"(["\ud83d\ude00"])", u"😀"_s},
        {R"(["a\uD83D"])", u"a\ufffd"_s},
        {R"(["\ude00\ud83dx"])", u"\ufffd\ufffdx"_s},
        {R"(["\ud83d\ud83d\ude00"])", u"\ufffd😀"_s},
        {R"(["\\ud83d \ud7ff"])", u"\\ud83d \ud7ff"_s},
    };
    for (const auto &[json, text] : cases)
        EXPECT_EQ(Json::parse(json)[0].toString(), text) << json;
}

TEST(Json, convertsNothing)
{
    const QJsonValue json = Json::parse(
        R"({"text":"1","truth":true,"big":9007199254740993,"half":0.5,"huge":1e30,"none":null})");
    EXPECT_EQ(Json::as<QString>(json["text"_L1]), u"1"_s);
    EXPECT_EQ(Json::as<qint64>(json["big"_L1]), 9007199254740993);
    EXPECT_EQ(Json::as<double>(json["half"_L1]), 0.5);
    EXPECT_FALSE(Json::as<int>(json["big"_L1]));
    for (const char *name : {"text", "truth", "half", "huge", "none", "missing"})
        EXPECT_FALSE(Json::as<qint64>(json[QLatin1StringView(name)])) << name;
    EXPECT_FALSE(Json::as<QDateTime>(json["huge"_L1]));
    EXPECT_FALSE(Json::as<bool>(json["text"_L1]));
    EXPECT_FALSE(Json::as<QStringList>(Json::parse(R"(["a",1])")));
}

TEST(Json, readsARecordWholeOrNotAtAll)
{
    const QByteArray text = R"([{"find":"a"},{"find":"b","uses":3}])";
    const auto pairs = Json::as<QList<Pair>>(Json::parse(text));
    ASSERT_TRUE(pairs);
    EXPECT_EQ(pairs->at(1).uses, 3);
    EXPECT_EQ(Json::text(Json::from(*pairs)), text);

    EXPECT_TRUE(Json::as<Pair>(Json::parse(R"({"find":"a","uses":null})")));
    for (const char *wrong :
         {R"([{"find":"a"},{}])", R"([{"find":null}])", R"([{"find":"a","uses":"3"}])", R"({"find":"a"})"})
        EXPECT_FALSE(Json::as<QList<Pair>>(Json::parse(wrong))) << wrong;
}

TEST(Json, keepsTimesToTheMillisecond)
{
    const QDateTime time(QDate(2025, 6, 1), QTime(12, 30, 15, 123), Qt::UTC);
    const QByteArray text = Json::text(QJsonArray{Json::from(time)});
    EXPECT_EQ(text, "[770473815.123]");
    EXPECT_EQ(Json::as<QDateTime>(Json::parse(text)[0]), time);
}

TEST(Json, writesEqualValuesAsEqualText)
{
    EXPECT_EQ(Json::text(Json::parse("{\"b\": [1.0, 0.4], \"a\":\"/\\u00e9\"}")), "{\"a\":\"/é\",\"b\":[1,0.4]}");
}

TEST(JsonLines, losesOnlyTheBrokenLines)
{
    const QByteArray text = "\xbc cut\"}\n{\"n\":1}\r\n\n[2]\n{\"n\":\"\xff\"}\n{\"n\":3}\n{\"n\":4";
    QList<int> numbers;
    for (const QJsonObject &row : JsonLines(text))
        numbers << row["n"_L1].toInt();
    EXPECT_EQ(numbers, QList({1, 3}));
}
