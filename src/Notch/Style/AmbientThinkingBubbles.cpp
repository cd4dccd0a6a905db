#include "Notch/Style/AmbientThinkingBubbles.h"

#include "Island/Orb/ThinkingOrbField.h"
#include "Island/Orb/ThinkingOrbState.h"
#include "Platform/Facilities/ReducedMotion.h"

#include <QPainter>
#include <QQuickWindow>

AmbientThinkingBubbles::AmbientThinkingBubbles() : m_ticker(*this, 12, [this] { advance(); })
{
    const auto follow = [this] { m_ticker.setWanted(animated() && !ReducedMotion::shared().isOn()); };
    connect(this, &AmbientThinkingBubbles::animatedChanged, this, follow);
    connect(&ReducedMotion::shared(), &ReducedMotion::isOnChanged, this, follow);
}

void AmbientThinkingBubbles::advance()
{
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
