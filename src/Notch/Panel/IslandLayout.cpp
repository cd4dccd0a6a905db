/*
 * Works out the island's measures from the app's state, the preferred screen and the notch, anew
 * at each call. Two signals have QML read the footer again: `footerChanged` for its line height
 * and the composer's opening, `footerContentChanged` for its whole height.
 */
#include "Notch/Panel/IslandLayout.h"

#include "App/Panel/IslandSizing.h"
#include "Dictation/DictationController.h"
#include "Island/Panel/IslandHeightModel.h"
#include "Island/ScreenDetector.h"
#include "Notch/AppForQml.h"
#include "Platform/Platform.h"

#include <cmath>

IslandLayout::IslandLayout()
{
    const AppState &app = *AppForQml::state;
    connect(app.chat(), &ChatState::showChatComposerChanged, this, &IslandLayout::footerChanged);
    connect(app.island(), &IslandState::showSettingsChanged, this, &IslandLayout::footerChanged);
    connect(app.presentation(), &PresentationState::uiTextScaleChanged, this, &IslandLayout::footerChanged);
    // One way only: what alters the line alters the whole footer too, but a change of pane or
    // composer height needn't have the line read again.
    connect(this, &IslandLayout::footerChanged, this, &IslandLayout::footerContentChanged);
    connect(app.island(), &IslandState::composerHeightChanged, this, &IslandLayout::footerContentChanged);
    connect(app.island(), &IslandState::islandPaneChanged, this, &IslandLayout::footerContentChanged);
    connect(app.island(), &IslandState::islandFullHeightChanged, this, &IslandLayout::footerContentChanged);
    connect(&DictationController::shared(), &DictationController::isAwaitingApprovalChanged, this,
            &IslandLayout::footerChanged);
}

// Measures the content at the expanded width, then fits it to the notch and the screen's available
// height. Rounding up keeps a fraction from being cut off: 412.2 becomes 413. It has no notifier,
// so QML must call it again when the content changes.
double IslandLayout::mainIslandHeight(double notchWidth, double notchHeight)
{
    const PanelHeightPolicy::Content content = IslandSizing(*AppForQml::state).content(expandedWidth(notchWidth));
    const Screen screen = ScreenDetector::preferredScreen(*Platform::current().screens);
    return std::ceil(
        IslandHeightModel::mainIslandHeight(content, notchHeight, IslandGeometry::availableHeight(screen)));
}

double IslandLayout::footerLineHeight()
{
    return IslandSizing(*AppForQml::state).footerLineHeight();
}

// A property's getter gets no notch width, so the width comes from the preferred screen.
double IslandLayout::footerContentHeight()
{
    const Screen screen = ScreenDetector::preferredScreen(*Platform::current().screens);
    return IslandSizing(*AppForQml::state).content(IslandGeometry::islandWidth(screen)).footer;
}

bool IslandLayout::isComposerOpen()
{
    return IslandSizing(*AppForQml::state).isComposerOpen();
}

NotchPanelShape IslandLayout::shape(bool expanded)
{
    return expanded ? IslandGeometry::expandedShape(0) : IslandGeometry::collapsedShape(0);
}

#include "moc_IslandLayout.cpp"
