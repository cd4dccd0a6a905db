#include "Platform/Json.h"

#include <cmath>

namespace {

constexpr qint64 beginningOf2001 = 978'307'200'000; // milliseconds since 1970
constexpr double farthestTime = 1e11; // seconds, some 3000 years; the number of a broken file may be any

enum class Half { None, First, Second };

/// Which half of a character the escape at `at` stands for: "\ud83d" is a first one.
Half halfAt(QByteArrayView text, qsizetype at)
{
    if (at + 6 > text.size() || text[at] != '\\' || text[at + 1] != 'u' || (text[at + 2] != 'd' && text[at + 2] != 'D'))
        return Half::None;
    if (QByteArrayView("89abAB").contains(text[at + 3]))
        return Half::First;
    return QByteArrayView("cdefCDEF").contains(text[at + 3]) ? Half::Second : Half::None;
}

/// Programs that cut text in the wrong place leave half a character behind. In a text with one, no regular
/// expression finds anything, not even a secret to be hidden. So it becomes the replacement character.
QByteArray withoutHalves(QByteArrayView text)
{
    QByteArray result = QByteArray::fromRawData(text.data(), text.size());
    for (qsizetype at = text.indexOf('\\'); at >= 0; at = text.indexOf('\\', at)) {
        const Half half = halfAt(text, at);
        if (half == Half::First && halfAt(text, at + 6) == Half::Second) {
            at += 12;
        } else {
            if (half != Half::None)
                result.replace(at, 6, "\\ufffd");
            at += 2;
        }
    }
    return result;
}

} // namespace

QJsonValue Json::parse(QByteArrayView text)
{
    const QJsonDocument document = QJsonDocument::fromJson(withoutHalves(text));
    if (document.isObject())
        return document.object();
    if (document.isArray())
        return document.array();
    return QJsonValue::Undefined;
}

QByteArray Json::text(const QJsonValue &objectOrArray, QJsonDocument::JsonFormat layout)
{
    const QJsonDocument document =
        objectOrArray.isArray() ? QJsonDocument(objectOrArray.toArray()) : QJsonDocument(objectOrArray.toObject());
    return document.toJson(layout);
}

std::optional<qint64> Json::toWholeNumber(const QJsonValue &value)
{
    const qint64 number = value.toInteger(0);
    if (number == 0 && value.toInteger(1) == 1)
        return std::nullopt; // both were only the default
    return number;
}

std::optional<QDateTime> Json::toTime(const QJsonValue &value)
{
    if (!value.isDouble() || !(std::abs(value.toDouble()) <= farthestTime))
        return std::nullopt;
    return QDateTime::fromMSecsSinceEpoch(beginningOf2001 + qRound64(value.toDouble() * 1000), Qt::UTC);
}

QJsonValue Json::fromTime(const QDateTime &time)
{
    return double(time.toMSecsSinceEpoch() - beginningOf2001) / 1000;
}
