#include "Notch/Panel/IslandLayout.h"

#include "App/Panel/IslandSizing.h"
#include "Dictation/DictationController.h"
#include "Errands/Schedule/SpokenScheduleStore.h"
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
    connect(&DictationController::shared(), &DictationController::isAwaitingApprovalChanged, this,
            &IslandLayout::footerChanged);
}

double IslandLayout::mainIslandHeight(double notchWidth, double notchHeight)
{
    const AppState &app = *AppForQml::state;
    const IslandSizing sizing(app);
    const bool showsSettings = app.island()->showSettings();

    IslandExpandedTopChrome::Inputs strips = sizing.expandedTopChrome();
    strips.showsConfirm = app.chat()->islandConfirm() && !showsSettings;
    strips.showsSchedule = SpokenScheduleStore::shared().nextTimer() && !showsSettings;
    const PanelHeightPolicy::Content content{.sideColumn = sizing.expandedSideColumnHeight(),
                                             .feed = sizing.expandedFeedHeight(expandedWidth(notchWidth)),
                                             .footer = sizing.expandedFooterHeight(),
                                             .topChrome = IslandExpandedTopChrome::estimate(strips),
                                             .sessionsFloor = sizing.sessionsContentFloor(),
                                             .isFullHeight = app.island()->islandFullHeight(),
                                             .showsSettings = showsSettings};
    const Screen screen = ScreenDetector::preferredScreen(*Platform::current().screens);
    return std::ceil(
        IslandHeightModel::mainIslandHeight(content, notchHeight, IslandGeometry::availableHeight(screen)));
}

double IslandLayout::footerContentHeight()
{
    return IslandSizing(*AppForQml::state).expandedFooterHeight();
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
