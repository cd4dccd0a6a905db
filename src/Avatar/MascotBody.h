#pragma once

#include "Settings/Avatars/MascotAppearance.h"

#include <QColor>
#include <QPainterPath>

/// The mascot's outlines, in a square of 100 × 100, and its colours.
namespace MascotBody {

struct Colors
{
    QColor body;
    QColor inkColor; ///< of eyes, brows and mouth
};

QPainterPath path(MascotAppearance::BodyShape shape);
Colors colors(MascotAppearance::Tint tint);

} // namespace MascotBody
