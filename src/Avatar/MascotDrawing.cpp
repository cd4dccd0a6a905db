/*
 * Draws one frame of the mascot from its appearance, status and, if present, its motion. `paint()`
 * first maps a square of 100 × 100 onto the item, then poses and fills the body, and paints the
 * face in the same transformed space, so the face follows the body's tilt and breath. Status can
 * override the chosen eye style, and without motion the picture has no pose, blink or speech. The
 * painter's transform is not restored at the end.
 */
#include "Avatar/MascotDrawing.h"

#include "Avatar/MascotBody.h"

#include <QPainter>

#include <cmath>
#include <numbers>

using BodyShape = MascotAppearance::BodyShape;
using EyeStyle = MascotAppearance::Expression;

constexpr double breathPeriod = 5.8;
constexpr double eyeLine = 37.25;

namespace {

struct EyePose
{
    double drop = 0;
    double height = 1;
};

} // namespace

static EyePose eyePose(EyeStyle style, bool isLeft)
{
    switch (style) {
    case EyeStyle::Sleepy: return {4.25, 0.38};
    case EyeStyle::Curious: return isLeft ? EyePose{-1.75, 1.08} : EyePose{1.5, 0.83};
    case EyeStyle::Focused: return {0, 0.3};
    case EyeStyle::Wink: return isLeft ? EyePose{} : EyePose{1.5, 0.13};
    default: return {};
    }
}

static QPen stroke(const QColor &ink, double width)
{
    QPen pen(ink, width, Qt::SolidLine, Qt::RoundCap, Qt::MiterJoin);
    pen.setMiterLimit(10);
    return pen;
}

void MascotDrawing::paint(QPainter &painter, QSizeF size) const
{
    const double side = std::min(size.width(), size.height());
    if (side <= 0)
        return;
    painter.setRenderHint(QPainter::Antialiasing);
    // A size of 200 × 100 gives a side of 100 and a shift of 50 to the right.
    painter.translate((size.width() - side) / 2, (size.height() - side) / 2);
    painter.scale(side / 100, side / 100);
    poseBody(painter);

    const auto [body, ink] = MascotBody::colors(appearance.color);
    painter.fillPath(MascotBody::path(appearance.shape), body);
    // Shifts the whole face slightly towards the gaze, on top of what `onFace()` does to the
    // single points. It comes after the body is filled, so the outline stays where it is.
    painter.translate(0.06 * gaze() + QPointF(0, appearance.shape == BodyShape::Star ? 6 : 0));
    paintEye(painter, 0, ink);
    paintEye(painter, 1, ink);
    if (appearance.showsMouth)
        paintMouth(painter, ink);
}

void MascotDrawing::poseBody(QPainter &painter) const
{
    if (!motion)
        return;
    const bool hasOutcome = status == AgentStatus::Done || status == AgentStatus::Error;
    const double tilt = appearance.expression == EyeStyle::Friendly && !hasOutcome ? motion->idleTilt() : 0;
    // Leans the body about (50, 57.5). Since later transforms reach a point first, the breath
    // below acts inside this lean.
    painter.translate(50 + 0.26 * motion->body.x(), 57.5 + 0.18 * motion->body.y());
    painter.rotate(0.76 * motion->body.x() + tilt);
    painter.translate(-50, -57.5);

    // Goes from 0 to 1 and back in 5.8 seconds. At 0 the body is 0.75 low and turned by -1 degree;
    // at 1, after 2.9 seconds, it is 1.25 high, turned by +1 degree and slightly larger.
    const double breath = (1 - std::cos(2 * std::numbers::pi * motion->breath / breathPeriod)) / 2;
    painter.translate(50, 60.75 - 2 * breath);
    painter.rotate(2 * breath - 1);
    painter.scale(1 + 0.012 * breath, 1 + 0.018 * breath);
    painter.translate(-50, -60);
}

void MascotDrawing::paintEye(QPainter &painter, int index, const QColor &ink) const
{
    const EyeStyle style = eyeStyle();
    const auto [drop, height] = eyePose(style, index == 0);
    const double blink = motion ? motion->blinkScale() : 1;
    QPolygonF outline = MascotMotion::eyeOutline(index, style == EyeStyle::Happy);
    for (QPointF &point : outline) {
        point = onFace(point);
        // Squeezes the eye towards the eye line. For a sleepy eye, a point 4 below the line lands
        // 4.25 + 0.38 × 4 = 5.77 below it; a blink of 0.5 halves that, drop included, so a closing
        // eye always ends on the line.
        point.setY(blink * (drop + (height + 0.04 * level()) * (point.y() - eyeLine)) + eyeLine);
    }
    QPainterPath eye;
    eye.addPolygon(outline);
    if (style == EyeStyle::Happy)
        painter.strokePath(eye, stroke(ink, 4.25 * blink));
    else
        painter.fillPath(eye, ink);

    // The brows follow the gaze through `onFace()`, but not the blink.
    if (style == EyeStyle::Focused) {
        const double centre = MascotMotion::eyeCentre(index);
        painter.setPen(stroke(ink, 2));
        painter.drawLine(onFace({centre - 4, 29}), onFace({centre + 4, index == 0 ? 31.0 : 27.0}));
    }
}

void MascotDrawing::paintMouth(QPainter &painter, const QColor &ink) const
{
    constexpr QPointF place(50, 63);
    // Moves the mouth as a whole by the shift of its centre, so its shape isn't distorted. The
    // shift stays in the painter, which is why the mouth is painted last.
    painter.translate(onFace(place) - place);
    QPainterPath mouth;
    if (status == AgentStatus::Speaking) {
        // From 5 in silence to 17 at full level, centred on y = 64.
        const double height = 12 * level() + 5;
        mouth.addEllipse(44, 64 - height / 2, 12, height);
        painter.fillPath(mouth, ink);
    } else {
        mouth.moveTo(44, 63);
        mouth.quadTo(50, status == AgentStatus::Error ? 57 : 70, 56, 63);
        painter.strokePath(mouth, stroke(ink, 2.5));
    }
}

EyeStyle MascotDrawing::eyeStyle() const
{
    switch (status) {
    case AgentStatus::Done: return EyeStyle::Happy;
    case AgentStatus::Error: return EyeStyle::Curious;
    case AgentStatus::Offline: return EyeStyle::Sleepy;
    default: return appearance.expression;
    }
}

/// The star's eyes move less, since it has little room for them.
QPointF MascotDrawing::gaze() const
{
    return (motion ? motion->eyes : previewGaze) * (appearance.shape == BodyShape::Star ? 0.25 : 1);
}

QPointF MascotDrawing::onFace(QPointF point) const
{
    return MascotMotion::project(point, gaze(), appearance.shape == BodyShape::Flower);
}

double MascotDrawing::level() const
{
    // The test for a finite level is needed because `std::clamp` would let NaN through into the
    // geometry.
    const bool speaks = motion && status == AgentStatus::Speaking && std::isfinite(speechLevel);
    return speaks ? std::clamp(speechLevel, 0.0, 1.0) : 0;
}
