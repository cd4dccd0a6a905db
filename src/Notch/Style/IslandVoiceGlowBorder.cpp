/*
 * Splits the halo into a costly part and a cheap one. An indexed image holds each pixel's distance
 * from the outline and is measured again only when the sample changes. Each new picture then gets
 * a fresh colour table, which turns distances into colours for the current voices. While the glow
 * runs, the ticker calls advance(), which moves the phase and asks for the next picture.
 */
#include "Notch/Style/IslandVoiceGlowBorder.h"

#include "App/Activity/ActivityState.h"

#include <QPainter>

namespace {

constexpr int bleed = 36;
constexpr int farthest = 255; ///< the index that stands for `bleed`

/// The distance of each pixel from the outline, painted as ever thinner lines on top of each other.
QImage distancesFrom(const QPainterPath &outline, QSize size)
{
    QImage relief(size, QImage::Format_RGB32);
    relief.fill(qRgb(farthest, farthest, farthest));
    QPainter painter(&relief);
    painter.setRenderHint(QPainter::Antialiasing);
    // A pen twice as wide as the distance reaches that far on both sides. The widest has to come
    // first, or it would cover the thinner ones. Distance 36 gets index 251, distance 1 gets index
    // 4.
    for (int distance = bleed; distance > 0; --distance) {
        const int index = qRound((distance - 0.5) * farthest / bleed);
        painter.strokePath(outline,
                           QPen(QColor(index, index, index), 2 * distance, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    }
    painter.end();

    // The bytes stay the same, but now count as indexes into a colour table instead of grey
    // levels. A direct conversion to Indexed8 would build a table of its own.
    QImage indexes = relief.convertToFormat(QImage::Format_Grayscale8);
    indexes.reinterpretAsFormat(QImage::Format_Indexed8);
    return indexes;
}

} // namespace

IslandVoiceGlowBorder::IslandVoiceGlowBorder() : m_ticker(*this, 30, [this] { advance(); })
{
    using Glow = IslandVoiceGlowBorder;
    for (const auto changed : {&Glow::micLevelChanged, &Glow::speechLevelChanged, &Glow::userActiveChanged,
                               &Glow::herActiveChanged, &Glow::thinkingChanged})
        connect(this, changed, this, &Glow::pauseOrResume);
}

int IslandVoiceGlowBorder::reach() const
{
    return bleed;
}

VoiceGlowPolicy::Activity IslandVoiceGlowBorder::activity() const
{
    return {micLevel(), speechLevel(), userActive(), herActive(), thinking()};
}

void IslandVoiceGlowBorder::pauseOrResume()
{
    const bool isPaused = VoiceGlowPolicy::isPaused(activity());
    // Level changes that leave the paused state as it was end here. A pause needs the repaint too,
    // as picture() then returns a null image that removes the halo.
    if (std::exchange(m_isPaused, isPaused) == isPaused)
        return;
    m_ticker.setWanted(!isPaused);
    repaint();
}

void IslandVoiceGlowBorder::advance()
{
    const auto levels = VoiceGlowPolicy::levels(activity(), FrameTicker::now());
    m_phase += VoiceGlowPolicy::tempo(style(), levels) * m_ticker.secondsPerTick();
    repaint();
}

QList<QRgb> IslandVoiceGlowBorder::colorsByDistance() const
{
    const auto levels = VoiceGlowPolicy::levels(activity(), FrameTicker::now());
    const auto strokes =
        VoiceGlowPolicy::strokes(levels, VoiceGlowPolicy::intensity(style(), activity(), levels, m_phase));

    QList<QRgb> colors(farthest + 1, qRgba(0, 0, 0, 0));
    for (int index = 0; index < farthest; ++index) {
        double ofUser = 0;
        double ofHer = 0;
        for (const VoiceGlowPolicy::Stroke &stroke : strokes) {
            const double opacity = stroke.opacityAt(double(index) * bleed / farthest);
            // Each stroke covers the ones before it. After a user stroke and then one of hers,
            // both of opacity 0.5, ofUser is 0.25 and ofHer 0.5: alpha 0.75, two thirds of the
            // colour hers.
            ofUser *= 1 - opacity;
            ofHer *= 1 - opacity;
            (stroke.voice == VoiceGlowPolicy::Voice::User ? ofUser : ofHer) += opacity;
        }
        const double opacity = ofUser + ofHer;
        // The rest of the table stays transparent, and mixed() never divides by zero.
        if (opacity <= 0)
            break;
        const auto mixed = [&](int (*channel)(QRgb)) {
            return qRound((ofUser * channel(userColor().rgb()) + ofHer * channel(herColor().rgb())) / opacity);
        };
        colors[index] = qRgba(mixed(qRed), mixed(qGreen), mixed(qBlue), qRound(255 * opacity));
    }
    return colors;
}

QImage IslandVoiceGlowBorder::picture(const Sample &sample)
{
    if (m_isPaused)
        return {};
    if (std::exchange(m_measured, sample) != sample)
        m_distances = distancesFrom(sample.shape.path(sample.frame), sample.size());
    m_distances.setColorTable(colorsByDistance());
    return m_distances.convertToFormat(QImage::Format_ARGB32_Premultiplied);
}

#include "moc_IslandVoiceGlowBorder.cpp"
