/*
 * Paints the orb field at the current time, while a ticker asks for frames. Changes of the agents
 * go to the field, which may answer with bursts that outlast their agents. The ticker runs as long
 * as the view is animated or still has something to show.
 */
#include "Notch/Style/ThinkingOrbView.h"

#include "Platform/Platform.h"

#include <QPainter>
#include <QQuickWindow>

ThinkingOrbView::ThinkingOrbView() : m_ticker(*this, 12, [this] { update(); })
{
    m_ticker.setWanted(true);
    connect(this, &ThinkingOrbView::animatedChanged, this, [this] { m_ticker.setWanted(animated() || !isEmpty()); });
    connect(this, &ThinkingOrbView::contentChanged, this, [this] {
        m_ticker.setWanted(animated() || !isEmpty());
        update();
    });
    connect(this, &ThinkingOrbView::agentIDsChanged, this, &ThinkingOrbView::followAgents);
    connect(this, &ThinkingOrbView::widthChanged, this, [this] { m_field.size = width(); });
    connect(this, &ThinkingOrbView::moodChanged, this, [this] {
        m_field.speed = ThinkingOrbStates::speed(mood());
        Q_EMIT labelChanged();
    });
}

bool ThinkingOrbView::isEmpty() const
{
    return m_field.agentIDs().isEmpty() && m_runningBursts == 0;
}

QString ThinkingOrbView::label() const
{
    return ThinkingOrbStates::accessibilityLabel(mood(), agentIDs().size());
}

void ThinkingOrbView::followAgents()
{
    const double now = FrameTicker::now();
    m_field.setAgentIDs(agentIDs(), now);
    if (const double seconds = m_field.secondsOfBursts(now); seconds > 0) {
        // Bursts can overlap, so they are counted: each timer takes away only its own, and the
        // view isn't empty before the last has ended. A burst of 0.7 seconds gives 700 ms.
        ++m_runningBursts;
        Platform::current().clock->after(Clock::Duration(qRound(1000 * seconds)), this, [this] {
            --m_runningBursts;
            Q_EMIT contentChanged();
        });
    }
    Q_EMIT contentChanged();
    Q_EMIT labelChanged();
}

void ThinkingOrbView::paint(QPainter *painter)
{
    painter->drawImage(boundingRect(), m_field.picture(FrameTicker::now(), window()->effectiveDevicePixelRatio()));
}

#include "moc_ThinkingOrbView.cpp"
