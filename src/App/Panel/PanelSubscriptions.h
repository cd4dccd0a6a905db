#pragma once

#include "Platform/DelayedWork.h"

#include <QObject>

class AppState;
class PanelFrameDriver;

/// Turns changes of the state into changes of the panel's frame, and tells the companion and the dictation overlay
/// when the island opens and closes. Reactions come on a later turn of the main loop, when the action that caused them
/// has finished.
class PanelSubscriptions : public QObject
{
    Q_OBJECT

public:
    PanelSubscriptions(AppState &app, PanelFrameDriver &driver, Clock &clock);

Q_SIGNALS:
    void surfaceApplied();
    void frontWanted();

private:
    using Reaction = std::function<void()>;

    template<typename Topic, typename Read>
    void onChange(Topic *topic, void (Topic::*written)(), Read read, const Reaction &reaction);
    void later(const Reaction &reaction);
    void watchContent();
    void watchChrome();
    void watchOverlays();

    void didExpand();
    void didCollapse();
    void updateAvatarFreezes();
    void tellDictation();

    AppState &m_app;
    PanelFrameDriver &m_driver;
    Clock &m_clock;
    DelayedWork m_companionTask;
};
