/*
 * Describes the drawn mascot as a plain value: three choices from fixed lists and two switches.
 * The same members are properties of a gadget, so Qt's meta-object system can read and write them
 * by name, while toJson and fromJson carry them to and from storage. The tables at the end tie
 * each enumerator to the text that is stored for it.
 */
#pragma once

#include "Platform/Cases.h"

#include <QJsonObject>
#include <QObject>

/// The look of the drawn mascot.
struct MascotAppearance
{
    Q_GADGET
    Q_PROPERTY(BodyShape shape MEMBER shape)
    Q_PROPERTY(Expression expression MEMBER expression)
    Q_PROPERTY(Tint color MEMBER color)
    Q_PROPERTY(bool animationEnabled MEMBER animationEnabled)
    Q_PROPERTY(bool showsMouth MEMBER showsMouth)

public:
    enum class BodyShape { Orb, Pebble, Square, Star, Flower, Ghost };
    Q_ENUM(BodyShape)
    enum class Expression { Friendly, Happy, Sleepy, Curious, Focused, Wink };
    Q_ENUM(Expression)
    enum class Tint { Chalk, Graphite, Sage, Stone, Slate, Mint, Sky, Lavender, Peach, Rose, Lemon };
    Q_ENUM(Tint)

    BodyShape shape = BodyShape::Orb;
    Expression expression = Expression::Friendly;
    Tint color = Tint::Chalk;
    bool animationEnabled = true;
    bool showsMouth = false;

    bool operator==(const MascotAppearance &) const = default;

    static std::optional<MascotAppearance> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
};

// These texts are what stored looks contain. Changing one makes fromJson refuse every look saved
// with the old text, and an enumerator added above needs its entry here.
CASES(MascotAppearance::BodyShape, {Orb, u"orb"}, {Pebble, u"pebble"}, {Square, u"square"}, {Star, u"star"},
      {Flower, u"flower"}, {Ghost, u"ghost"})
CASES(MascotAppearance::Expression, {Friendly, u"friendly"}, {Happy, u"happy"}, {Sleepy, u"sleepy"},
      {Curious, u"curious"}, {Focused, u"focused"}, {Wink, u"wink"})
CASES(MascotAppearance::Tint, {Chalk, u"chalk"}, {Graphite, u"graphite"}, {Sage, u"sage"}, {Stone, u"stone"},
      {Slate, u"slate"}, {Mint, u"mint"}, {Sky, u"sky"}, {Lavender, u"lavender"}, {Peach, u"peach"}, {Rose, u"rose"},
      {Lemon, u"lemon"})
