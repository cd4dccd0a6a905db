#pragma once

#include "Dictation/DictationSurfaces.h"

#include <QObject>

#include <memory>

class DictationController;
class IslandState;
class QQmlEngine;
class QQuickItem;
class QQuickWindow;

/// The dictation's small window below the island. It is made when it is first shown, and never takes keys or clicks.
class OverlayController : public QObject, public DictationOverlay
{
public:
    OverlayController(DictationController &dictation, const IslandState &island, QQmlEngine &engine);
    ~OverlayController() override;

    void show() override;
    void hide() override;
    void refresh() override;

    QQuickWindow *window() const { return m_window.get(); }

private:
    void buildWindow();
    void update();
    void cutToShape();

    DictationController &m_dictation;
    const IslandState &m_island;
    QQmlEngine &m_engine;
    std::unique_ptr<QQuickWindow> m_window;
    std::unique_ptr<QQuickItem> m_view;
    bool m_showsTransparency = true;
};
