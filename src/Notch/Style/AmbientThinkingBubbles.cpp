/*
 * Advances a time of its own on each tick and paints the orb at that moment, so the motion halts
 * and resumes with the ticker.
 */
#include "Notch/Style/AmbientThinkingBubbles.h"

#include "Island/Orb/ThinkingOrbField.h"
#include "Island/Orb/ThinkingOrbState.h"

#include <QPainter>
#include <QQuickWindow>

AmbientThinkingBubbles::AmbientThinkingBubbles() : m_ticker(*this, 12, [this] { advance(); })
{
    connect(this, &AmbientThinkingBubbles::animatedChanged, this, [this] { m_ticker.setWanted(animated()); });
}

void AmbientThinkingBubbles::advance()
{
    // At 12 frames a second a tick lasts 1000 / 12 + 1 = 84 ms, so this adds 0.084 s.
    m_time += m_ticker.secondsPerTick();
    update();
}

void AmbientThinkingBubbles::paint(QPainter *painter)
{
    ThinkingOrbField field;
    field.size = width();
    field.speed = ThinkingOrbStates::speed(ThinkingOrbState::Breathing);
    painter->drawImage(boundingRect(), field.picture(m_time, window()->effectiveDevicePixelRatio()));
}

#include "moc_AmbientThinkingBubbles.cpp"
