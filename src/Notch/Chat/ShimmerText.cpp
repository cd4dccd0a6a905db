/*
 * Draws wrapped text with a moving gradient as its pen. A new text, font or width measures the
 * text again, and each tick moves the progress; painting places the light by the progress and the
 * measured width.
 */
#include "Notch/Chat/ShimmerText.h"

#include "Notch/Style/IslandPalette.h"

#include <QFontMetricsF>
#include <QPainter>

#include <cmath>

constexpr double secondsPerSweep = 0.85;
constexpr int textFlags = int(Qt::AlignLeft | Qt::AlignAbsolute) | Qt::TextWordWrap;

ShimmerText::ShimmerText()
{
    connect(this, &ShimmerText::textChanged, this, &ShimmerText::fitText);
    connect(this, &ShimmerText::fontChanged, this, &ShimmerText::fitText);
    connect(this, &ShimmerText::widthChanged, this, &ShimmerText::fitText);
    m_ticker.setWanted(true);
}

void ShimmerText::fitText()
{
    // The height of 0 sets no limit: the bounds grow downwards with the wrapped lines.
    const QRectF bounds = QFontMetricsF(font()).boundingRect(QRectF(0, 0, width(), 0), textFlags, text());
    m_textWidth = bounds.width();
    setImplicitHeight(std::ceil(bounds.height()));
    update();
}

void ShimmerText::sweep()
{
    // Starts over past 1, so the first tick after the initial 1 puts the light at the left edge.
    m_progress = std::fmod(m_progress + m_ticker.secondsPerTick() / secondsPerSweep, 1);
    update();
}

void ShimmerText::paint(QPainter *painter)
{
    // At progress 0 the light spans 0 to 0.5 of the text's width, at 1 it spans 1.05 to 1.55,
    // which is past the last letter.
    const double phase = std::lerp(0.15, 1.2, m_progress);
    const QColor ink = IslandPalette::faded(IslandPalette::ink(), 0.72);
    // White is the brightest that the ink and a light of 0.72 add up to.
    QLinearGradient shine((phase - 0.15) * m_textWidth, 0, (phase + 0.35) * m_textWidth, 0);
    shine.setStops({{0, ink}, {0.22, Qt::white}, {0.78, Qt::white}, {1, ink}});

    painter->setFont(font());
    painter->setPen(QPen(shine, 1));
    painter->drawText(boundingRect(), textFlags, text());
}

#include "moc_ShimmerText.cpp"
