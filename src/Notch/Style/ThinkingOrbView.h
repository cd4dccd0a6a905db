#pragma once

#include "Island/Orb/ThinkingOrbField.h"
#include "Island/Orb/ThinkingOrbState.h"
#include "Notch/Style/FrameTicker.h"
#include "Platform/Published.h"

#include <QQuickPaintedItem>

/// Spheres that circle a centre, one for each agent at work.
class ThinkingOrbView : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(ThinkingOrbStates::ThinkingOrbState, mood, setMood, ThinkingOrbState::Working)
    PUBLISHED(QStringList, agentIDs, setAgentIDs)
    PUBLISHED(bool, animated, setAnimated, true)
    Q_PROPERTY(bool isEmpty READ isEmpty NOTIFY contentChanged)
    Q_PROPERTY(QString label READ label NOTIFY labelChanged)

public:
    ThinkingOrbView();

    /// Whether there is no agent, and no burst of one that has gone.
    bool isEmpty() const;
    QString label() const;

    void paint(QPainter *painter) override;

Q_SIGNALS:
    void contentChanged();
    void labelChanged();

private:
    void followAgents();

    ThinkingOrbField m_field;
    FrameTicker m_ticker;
    int m_runningBursts = 0;
};
