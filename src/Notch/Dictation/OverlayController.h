#pragma once

#include "Dictation/DictationSurfaces.h"

#include <QObject>

#include <memory>

class DictationBulgeView;
class DictationController;
class IslandState;

/// Keeps the dictation's overlay in step with the dictation and the island. Its window is made when it is first shown.
class OverlayController : public QObject, public DictationOverlay
{
public:
    OverlayController(DictationController &dictation, const IslandState &island);
    ~OverlayController() override;

    void show() override;
    void hide() override;
    void refresh() override;

    DictationBulgeView *window() const { return m_window.get(); }

private:
    void update();

    DictationController &m_dictation;
    const IslandState &m_island;
    std::unique_ptr<DictationBulgeView> m_window;
    bool m_isAside = false; ///< moved to the other edge, out of the pointer's way
};
