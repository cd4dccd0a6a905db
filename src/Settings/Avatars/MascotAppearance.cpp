/*
 * Turns a mascot's look into a flat JSON object and back, storing each choice as its text from the
 * CASES tables, so reordering the enumerators leaves stored looks readable.
 */
#include "Settings/Avatars/MascotAppearance.h"

#include "Platform/Json.h"

using namespace Qt::StringLiterals;

// All or nothing: one unknown text, such as a shape "cube", gives none for the whole look instead
// of a default for that part.
std::optional<MascotAppearance> MascotAppearance::fromJson(const QJsonObject &object)
{
    const auto shape = Cases::fromRawValue<BodyShape>(object["shape"_L1].toString());
    const auto expression = Cases::fromRawValue<Expression>(object["expression"_L1].toString());
    const auto color = Cases::fromRawValue<Tint>(object["color"_L1].toString());
    bool isAnimated = false;
    std::optional<bool> showsMouth; // older versions drew none
    if (!shape || !expression || !color
        || !Json::read(object, "animationEnabled"_L1, isAnimated, "showsMouth"_L1, showsMouth))
        return std::nullopt;
    // The three choices were checked above, so dereferencing them here is sound.
    return MascotAppearance{*shape, *expression, *color, isAnimated, showsMouth.value_or(false)};
}

QJsonObject MascotAppearance::toJson() const
{
    return {
        {"shape"_L1, Cases::rawValue(shape)}, {"expression"_L1, Cases::rawValue(expression)},
        {"color"_L1, Cases::rawValue(color)}, {"animationEnabled"_L1, animationEnabled},
        {"showsMouth"_L1, showsMouth},
    };
}

#include "moc_MascotAppearance.cpp"
