#pragma once

#include "Platform/DelayedWork.h"

#include <QObject>

#include <memory>

class CompanionHudController;
class HudWindow;
class QQmlEngine;

/// Makes the companion's windows when they are first needed, and keeps the head above the bubble.
class HudWindows : public QObject
{
    Q_OBJECT

public:
    HudWindows(CompanionHudController &hud, QQmlEngine &engine);
    ~HudWindows() override;

    /// Null until the window was first shown.
    HudWindow *head() const { return m_head.get(); }
    HudWindow *bubble() const { return m_bubble.get(); }

    /// The head was raised, and may cover the island now.
    Q_SIGNAL void headRaised();

private:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void makeBubble();
    void showHead();
    void showBubble();

    CompanionHudController &m_hud;
    QQmlEngine &m_engine;
    std::unique_ptr<HudWindow> m_head, m_bubble;
    DelayedWork m_firstShowing, m_bubbleMaking;
};
