#pragma once

#include "App/Panel/PanelFrameDriver.h"
#include "Island/Panel/IslandPanel.h"

#include <QObject>
#include <QRegion>

#include <memory>
#include <optional>

class AppState;
class QQmlEngine;
class QQuickWindow;

/// Owner of the island's window and of all that keeps it in step with the state and the desktop.
class PanelWindowController : public QObject, public IslandPanel
{
public:
    PanelWindowController(AppState &app, QQmlEngine &engine);
    ~PanelWindowController() override;

    /// Makes the window, or brings it to the front.
    void showPanel();
    void orderFront();
    void close();
    /// Null before `showPanel`.
    QQuickWindow *window() const;

    void syncFrameToCurrentSurface(Animated animated) override;
    void raiseSystemSettingsForWizard() override;
    void restoreWizardPanelIfNeeded() override;

    Frame sharedPanelFrame() const override { return m_driver.sharedPanelFrame(); }
    Frame sharedVisualIslandFrame() const override { return m_driver.sharedVisualIslandFrame(); }
    bool isOverPopover(QPointF pointer) const override;
    bool hasPointer() const override;
    bool isWriting() const override;
    bool isStrip() const override;

    /// Where the window takes the pointer, in its own coordinates.
    QRegion inputRegion() const;

private:
    struct Panel;

    void makePanel();
    void followScreens();
    void surfaceApplied();
    bool wouldCoverFilm();
    void handleClickAway();
    void publishDropBounds();

    AppState &m_app;
    QQmlEngine &m_engine;
    PanelFrameDriver m_driver;
    std::unique_ptr<Panel> m_panel;
    bool m_notchHiddenForSystemSettings = false;
};
