#pragma once

#include "Island/IslandPanel.h"
#include "Platform/Published.h"

#include <QObject>
#include <QQmlEngine>
#include <QRectF>
#include <QRegion>
#include <QVariantAnimation>

#include <memory>

class AppState;
class QQuickView;

/// Owner of the island's window. The window stands still at the top of the screen; the island moves inside it.
class PanelWindowController : public QObject, public IslandPanel
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    PanelWindowController(AppState &app, QQmlEngine &engine);
    ~PanelWindowController() override;

    /// Where the island is in its window at this moment.
    PUBLISHED(QRectF, islandFrame, setIslandFrame)
    Q_PROPERTY(double islandRadius READ islandRadius NOTIFY islandFrameChanged)
    double islandRadius() const;

    /// Makes the window, or brings it to the front.
    void showPanel();
    void close();

    Frame sharedVisualIslandFrame() const override;

private:
    void placePanel();
    QRectF targetFrame() const;
    void moveIsland();
    void checkTransparency();
    QRegion islandOutline() const;
    void applyShape();
    void frameShown();

    AppState &m_app;
    QQmlEngine &m_engine;
    std::unique_ptr<QQuickView> m_panel;
    QVariantAnimation m_motion;
    bool m_isCut = false; ///< the desktop would paint the rest of the window black
};
