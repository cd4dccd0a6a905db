/*
 * Lays out and paints the dictation's row: a pip, up to two lines of text, a spinner while work
 * goes on, and a close sign. A new row enters through setRow, which adjusts the input flag, breaks
 * the text, sets the window's mask and starts or stops the spinner. Painting only reads what was
 * prepared there, so text is not measured again at each tick. The bulge's height follows from the
 * number of lines, while its width is fixed.
 */
#include "Notch/Dictation/DictationBulgeView.h"

#include "Notch/Style/IslandPalette.h"
#include "Notch/Style/Typography.h"
#include "Platform/Facilities/OverlayWindow.h"
#include "Platform/Facilities/ReducedMotion.h"
#include "Platform/Text.h"

#include <QPainter>
#include <QPainterPath>
#include <QTextLayout>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using OverlayPolicy::Pip;

namespace {

constexpr double sideInset = 12;
constexpr double gap = 7; // between the pieces, and above and below them
constexpr double pipSize = 5;
constexpr double spinnerSize = 10;
constexpr double closeSize = 16;
constexpr double lineHeight = 13;
constexpr double textLeft = sideInset + pipSize + gap;
constexpr double closeLeft = OverlayPolicy::idleBulgeWidth - sideInset - closeSize;
constexpr int spokes = 8;

// The same outline as DictationBulgeShape::path; a change to the curve has to go into both to keep
// them alike.
QPainterPath bulgeShape(const QRectF &frame)
{
    constexpr double shoulder = 6;
    constexpr double bend = 1.2;
    const double radius = std::min({frame.width() / 4, frame.height() / 2, 12.0});
    const double left = frame.left(), right = frame.right(), top = frame.top(), bottom = frame.bottom();

    QPainterPath path({left + shoulder, top});
    path.lineTo(right - shoulder, top);
    path.quadTo(right - bend, top, right, top + shoulder);
    path.lineTo(right, bottom - radius);
    path.quadTo(right, bottom, right - radius, bottom);
    path.lineTo(left + radius, bottom);
    path.quadTo(left, bottom, left, bottom - radius);
    path.lineTo(left, top + shoulder);
    path.quadTo(left + bend, top, left + shoulder, top);
    path.closeSubpath();
    return path;
}

// Only the first line is wrapped by the layout. What is left is joined into one line and cut with
// an ellipsis, so "Hello", a line break and "world" give two lines. The result has at least one
// entry, even for an empty text.
QStringList twoLines(const QString &whole, const QFont &font, double width)
{
    constexpr qsizetype moreThanFits = 400;
    // A layout breaks at a line separator but not at a plain newline. The text is cut first, so
    // that a long dictation isn't laid out whole for two lines.
    const QString text = Text::first(whole, moreThanFits).replace(u'\n', QChar::LineSeparator);
    QTextLayout layout(text, font);
    QTextOption wrapping;
    wrapping.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    layout.setTextOption(wrapping);
    layout.beginLayout();
    QTextLine first = layout.createLine();
    first.setLineWidth(width);
    layout.endLayout();

    QStringList lines{text.first(first.textLength()).trimmed()};
    if (const QString rest = text.sliced(first.textLength()).simplified(); !rest.isEmpty())
        lines << QFontMetricsF(font).elidedText(rest, Qt::ElideRight, width);
    return lines;
}

} // namespace

DictationBulgeView::DictationBulgeView() : m_font(Typography::family()), m_faintInk(IslandPalette().secondaryInk())
{
    m_font.setPixelSize(10);
    m_font.setWeight(QFont::Medium);
    m_font.setHintingPreference(QFont::PreferVerticalHinting);

    OverlayWindow::prepare(*this);
    // Added to the flags that are there after prepare, so that none of them is lost. Keys stay
    // with the program the user dictates into.
    setFlags(flags() | Qt::WindowDoesNotAcceptFocus);
    followIsland();
    setTitle(u"Brillhaven dictation"_s);
    // Qt reads the format when the native window is created, so the alpha channel has to be asked
    // for before that.
    QSurfaceFormat withAlpha = requestedFormat();
    withAlpha.setAlphaBufferSize(8);
    setFormat(withAlpha);

    m_spinner.setInterval(100ms);
    connect(&m_spinner, &QTimer::timeout, this, [this] {
        m_leadingSpoke = (m_leadingSpoke + 1) % spokes;
        update();
    });
    // A hidden window needs no ticks, and one that is shown again while work goes on needs them
    // back.
    connect(this, &QWindow::visibleChanged, this, &DictationBulgeView::followWork);

    const auto checkTransparency = [this] {
        m_showsTransparency = OverlayWindow::showsTransparency();
        layOut();
    };
    OverlayWindow::watchTransparency(this, checkTransparency);
    // Also makes the first layout, before any row is set.
    checkTransparency();
}

bool DictationBulgeView::event(QEvent *event)
{
    // The callback may be unset, and calling an empty std::function throws.
    if (event->type() == QEvent::Enter && onPointedAt)
        onPointedAt();
    return QRasterWindow::event(event);
}

void DictationBulgeView::setRow(const Row &row)
{
    // An equal row costs neither a layout nor a repaint.
    if (std::exchange(m_row, row) == row)
        return;
    followIsland();
    layOut();
    followWork();
}

/// Lets the pointer through in front of the open island, which would otherwise seem to be left.
void DictationBulgeView::followIsland()
{
    setFlag(Qt::WindowTransparentForInput, OverlayWindow::letsClicksThrough() || m_row.notchExpanded);
}

void DictationBulgeView::layOut()
{
    // The text gives way to the spinner: its width is idleBulgeWidth less 59 without one, and less
    // 76 with one.
    const double textRight = closeLeft - gap - (m_row.isWorking ? spinnerSize + gap : 0);
    m_lines = twoLines(m_row.displayLine, m_font, textRight - textLeft);

    QRegion shape;
    // With transparency the region stays empty, which removes the mask, and the painted edge alone
    // makes the shape. Without it the mask has to cut the window to the curve.
    if (!m_showsTransparency) {
        // at its own size, a curve would become two or three lines
        const QTransform enlarged = QTransform::fromScale(8, 8);
        shape = enlarged.inverted().map(bulgeShape(bulge()).toFillPolygon(enlarged)).toPolygon();
    }
    if (shape != mask())
        setMask(shape);
    update();
}

void DictationBulgeView::followWork()
{
    if (!m_row.isWorking || !isVisible() || ReducedMotion::shared().isOn())
        m_spinner.stop();
    else if (!m_spinner.isActive())
        m_spinner.start();
}

QRectF DictationBulgeView::bulge() const
{
    // One line gives max(16, 13) + 14 = 30, two lines give 26 + 14 = 40.
    return {0, 0, OverlayPolicy::idleBulgeWidth, std::max(closeSize, double(m_lines.size()) * lineHeight) + 2 * gap};
}

void DictationBulgeView::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    // Replaces the old pixels. Drawn over them, a transparent colour would change nothing and the
    // last frame would shine through.
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.fillRect(QRect({}, size()), Qt::transparent);
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    painter.setRenderHint(QPainter::Antialiasing);

    QPen rim(IslandPalette::white(0.06), 0.6, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin);
    rim.setMiterLimit(10);
    painter.setPen(rim);
    painter.setBrush(m_row.notchExpanded ? IslandPalette::faded(IslandPalette::deepInk(), 0.97) : Qt::black);
    painter.drawPath(bulgeShape(bulge()));

    const double middle = bulge().center().y();
    paintPip(painter, {sideInset + pipSize / 2, middle});
    if (m_row.isWorking)
        paintSpinner(painter, {closeLeft - gap - spinnerSize / 2, middle});
    paintCloseControl(painter, {closeLeft + closeSize / 2, middle});

    painter.setFont(m_font);
    painter.setPen(IslandPalette::faded(IslandPalette::ink(), 0.88));
    // Starts on a whole pixel: for one line the middle is 15, and 15 - 6.5 = 8.5 becomes 9.
    QRectF place(textLeft, std::round(middle - double(m_lines.size()) * lineHeight / 2), closeLeft - textLeft,
                 lineHeight);
    for (const QString &line : std::as_const(m_lines)) {
        // The absolute alignment keeps text that runs from right to left at the left edge too.
        painter.drawText(place, Qt::AlignLeft | Qt::AlignAbsolute | Qt::AlignVCenter | Qt::TextDontClip, line);
        place.translate(0, lineHeight);
    }
}

void DictationBulgeView::paintPip(QPainter &painter, QPointF centre) const
{
    // Indexed by the value of the pip, so order and length must match the enum.
    const QColor colors[] = {m_faintInk, IslandPalette::red(), IslandPalette::amber(), IslandPalette::green()};
    const QColor color = colors[int(m_row.pip)];
    const bool isRecording = m_row.pip == Pip::Recording;
    painter.setPen(Qt::NoPen);
    if (isRecording) {
        // The glow reaches 5.5 from the centre and the dot covers 2.5 of it, which leaves a ring
        // of 3.
        QRadialGradient glow(centre, pipSize / 2 + 3);
        glow.setStops({{0.3, IslandPalette::faded(color, 0.55)}, {1, IslandPalette::faded(color, 0)}});
        painter.setBrush(glow);
        painter.drawEllipse(centre, glow.radius(), glow.radius());
    }
    painter.setBrush(IslandPalette::faded(color, isRecording ? 1 : 0.55));
    painter.drawEllipse(centre, pipSize / 2, pipSize / 2);
}

void DictationBulgeView::paintSpinner(QPainter &painter, QPointF centre) const
{
    for (int age = 0; age < spokes; ++age) {
        // Angles grow counterclockwise, so a higher leading spoke turns the spinner clockwise, by
        // 45 degrees at each tick and once around in 0.8 s.
        const QPointF outwards = QLineF::fromPolar(spinnerSize / 2, 360.0 * (age - m_leadingSpoke) / spokes).p2();
        // Fades from 0.7 at the leading spoke to about 0.16 at the oldest, which stays visible.
        const QColor color = IslandPalette::faded(IslandPalette::ink(), 0.7 * (1 - age / 9.0));
        painter.setPen(QPen(color, 1.2, Qt::SolidLine, Qt::RoundCap));
        painter.drawLine(centre + 0.5 * outwards, centre + 0.9 * outwards);
    }
}

/// Only a picture, since clicks go through the window.
void DictationBulgeView::paintCloseControl(QPainter &painter, QPointF centre) const
{
    painter.setPen(Qt::NoPen);
    painter.setBrush(IslandPalette::white(0.1));
    painter.drawEllipse(centre, closeSize / 2, closeSize / 2);

    QPainterPath cross;
    for (const QPointF arm : {QPointF(2.5, 2.5), QPointF(2.5, -2.5)}) {
        cross.moveTo(centre - arm);
        cross.lineTo(centre + arm);
    }
    painter.strokePath(cross, QPen(m_faintInk, 1.3, Qt::SolidLine, Qt::RoundCap));
}
