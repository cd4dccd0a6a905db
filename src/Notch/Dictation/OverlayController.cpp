/*
 * Turns the state of the dictation into a row and a place for the overlay's window. The dictation
 * calls show and hide through the DictationOverlay interface, and its change signals lead to
 * refresh, which acts only while the window is visible. All of them but hide end in update, which
 * reads everything afresh, so no copy of the dictation's state is kept here. The one thing
 * remembered is whether the overlay has moved aside.
 */
#include "Notch/Dictation/OverlayController.h"

#include "App/Island/IslandState.h"
#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/OverlayPolicy.h"
#include "Island/NotchMetrics.h"
#include "Island/Panel/IslandPanel.h"
#include "Island/ScreenDetector.h"
#include "Notch/Dictation/DictationBulgeView.h"
#include "Platform/Facilities/OverlayWindow.h"
#include "Platform/Platform.h"

#include <algorithm>

static OverlayPolicy::Content contentOf(const DictationController &dictation)
{
    // The draft is passed on only while it waits for approval; otherwise the policy gets no draft
    // at all, rather than an old or empty one.
    return {.phase = dictation.phase(),
            .statusText = dictation.statusText(),
            .livePreview = dictation.livePreview(),
            .talkPreview = dictation.talkPreview(),
            .talkPreviewActive = dictation.talkPreviewActive(),
            .approvalDraft = dictation.isAwaitingApproval() ? std::optional(dictation.approvalDraft()) : std::nullopt};
}

OverlayController::OverlayController(DictationController &dictation, const IslandState &island)
    : m_dictation(dictation), m_island(island)
{
    using Of = DictationController;
    for (const auto changed : {&Of::phaseChanged, &Of::statusTextChanged, &Of::livePreviewChanged,
                               &Of::talkPreviewChanged, &Of::talkPreviewActiveChanged, &Of::notchExpandedChanged})
        connect(&dictation, changed, this, &OverlayController::refresh);
    // The dictation keeps a plain pointer to this object, which the destructor takes back.
    dictation.setOverlay(this);
}

OverlayController::~OverlayController()
{
    hide(); // a window that is still shown would follow its own end
    m_dictation.setOverlay(nullptr);
}

void OverlayController::show()
{
    if (!m_window) {
        m_window = std::make_unique<DictationBulgeView>();
        m_window->onPointedAt = [this] {
            // Each visit of the pointer switches the edge: an overlay chosen for the top goes to
            // the bottom, and back when the pointer follows it there.
            m_isAside = !m_isAside;
            update();
        };
    }
    // Comes before the window is shown, so that it appears with the right text and in the right
    // place.
    update();
    m_window->setVisible(true);
    OverlayWindow::raise(*m_window);
}

void OverlayController::hide()
{
    // The next showing starts at the chosen edge again.
    m_isAside = false;
    if (m_window)
        m_window->hide();
}

void OverlayController::refresh()
{
    if (m_window && m_window->isVisible())
        update();
}

void OverlayController::update()
{
    // Needs m_window, which show has made and refresh checks for.
    const OverlayPolicy::Content content = contentOf(m_dictation);
    m_window->setRow({.displayLine = OverlayPolicy::displayLine(content),
                      .pip = OverlayPolicy::pip(content),
                      .isWorking = isWorkingOnText(content.phase),
                      .notchExpanded = m_dictation.notchExpanded()});

    using enum OverlayPosition;
    const OverlayPosition chosen = m_dictation.settings().overlayPosition();
    const OverlayPosition other = chosen == Top ? Bottom : Top;
    const Screens &screens = *Platform::current().screens;
    const Screen screen = ScreenDetector::preferredScreen(screens);
    const IslandPanel &panel = m_island.panel();
    // The text stays where it is when the island becomes a strip again.
    Frame island = panel.sharedVisualIslandFrame();
    // An island lower than the notch is treated as if it had the notch's height, while y + height
    // stays the same. With 32 for the notch and 10 for the island, 22 are missing: y drops by 22
    // and the height becomes 32. A taller island is left alone.
    const double missing = std::max(NotchMetrics::of(screen).height - island.height, 0.0);
    island.y -= missing;
    island.height += missing;
    const Frame frame = OverlayPolicy::frame(OverlayPolicy::height(content), m_isAside ? other : chosen, screen,
                                             {island, panel.sharedPanelFrame()});
    // Changes of the text come often and mostly leave the place as it is, so the window is moved
    // only when the rounded rectangle differs.
    if (const QRect place = screens.toQt(frame).toRect(); place != m_window->geometry())
        m_window->setGeometry(place);
}
