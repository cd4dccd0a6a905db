/*
 * Writes a page's state as compact JSON for the page and as short keys for comparing states. The
 * JSON carries the framing flattened among the other fields and unrounded, while the keys round it
 * to a fixed number of decimals.
 */
#include "Companion/Avatars/AvatarPageState.h"

#include "Platform/Json.h"

using namespace Qt::StringLiterals;

static QStringList numbersOf(const AvatarFraming &framing, int decimals)
{
    QStringList numbers;
    // Keys are compared as text, so this order and the number of decimals must be the same for
    // both sides.
    for (const double value :
         {framing.zoom, framing.offsetX, framing.offsetY, framing.yaw, framing.pitch, framing.roll})
        numbers << QString::number(value, 'f', decimals);
    return numbers;
}

QString AvatarFraming::key() const
{
    return numbersOf(*this, 3).join(u':') + (compact ? ":1"_L1 : ":0"_L1);
}

QString AvatarPageState::json() const
{
    const QJsonObject state{
        {"intern"_L1, intern},           {"event"_L1, event},
        {"status"_L1, status},           {"anim"_L1, anim},
        {"lipSync"_L1, lipSync},         {"compact"_L1, framing.compact},
        {"zoom"_L1, framing.zoom},       {"offsetX"_L1, framing.offsetX},
        {"offsetY"_L1, framing.offsetY}, {"yaw"_L1, framing.yaw},
        {"pitch"_L1, framing.pitch},     {"roll"_L1, framing.roll},
        {"isStill"_L1, isStill},
    };
    return QString::fromUtf8(Json::text(state, QJsonDocument::Compact));
}

QString AvatarPageState::key() const
{
    const QStringList words{
        intern, event, status, anim, QVariant(framing.compact).toString(), QVariant(isStill).toString()};
    // Two decimals make tiny changes vanish: zoom 1.001 and 1.004 both give "1.00" here, though
    // AvatarFraming::key, with three, tells them apart.
    return (words + numbersOf(framing, 2)).join(u'|');
}
