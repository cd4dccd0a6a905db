/*
 * Reads and stores points and sizes as JSON objects of two numbers, and reads a truth value
 * without converting other types. Both pairs go through readPair and writePair, so they share one
 * rule for what can be read and what is worth storing. A pair that can't be read gives none, which
 * a size then replaces with its default before it clamps.
 */
#include "Settings/CompanionSettings.h"

#include "Platform/Json.h"

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

namespace BrillhavenSettings {

/// None if any member of the stored object, also another one, is no number.
template<typename Pair>
static std::optional<Pair> readPair(QStringView key, QLatin1StringView firstName, QLatin1StringView secondName)
{
    const QJsonObject object = Json::parse(TextSetting{key}().toUtf8()).toObject();
    const auto isNumber = [](const QJsonValue &member) { return member.isDouble(); };
    double first = 0;
    double second = 0;
    if (!std::all_of(object.begin(), object.end(), isNumber)
        || !Json::read(object, firstName, first, secondName, second))
        return std::nullopt;
    return Pair(first, second);
}

static void writePair(QStringView key, QLatin1StringView firstName, double first, QLatin1StringView secondName,
                      double second)
{
    // JSON has no infinity and no NaN. If either number is one, nothing is written and the stored
    // pair stays.
    if (std::isfinite(first) && std::isfinite(second))
        persist(QString::fromUtf8(Json::text(QJsonObject{{firstName, first}, {secondName, second}})), key);
}

std::optional<QPointF> PointSetting::operator()() const
{
    return readPair<QPointF>(key, "x"_L1, "y"_L1);
}

void PointSetting::set(std::optional<QPointF> point) const
{
    if (point)
        writePair(key, "x"_L1, point->x(), "y"_L1, point->y());
    else
        persist(std::nullopt, key);
}

QSizeF SizeSetting::operator()() const
{
    // With the bounds of hudBubbleSize, a stored 200 by 700 reads as 300 by 640.
    return readPair<QSizeF>(key, "w"_L1, "h"_L1).value_or(byDefault).expandedTo(least).boundedTo(most);
}

void SizeSetting::set(QSizeF size) const
{
    const QSizeF clamped = size.expandedTo(least).boundedTo(most);
    writePair(key, "w"_L1, clamped.width(), "h"_L1, clamped.height());
}

bool StrictTruthSetting::operator()() const
{
    const auto stored = liveStore().value(key);
    // A stored number reads as byDefault, even 0, so it doesn't count as false either.
    return stored && std::holds_alternative<bool>(*stored) ? std::get<bool>(*stored) : byDefault;
}

} // namespace BrillhavenSettings
