/*
 * Decides whether a spoken turn shows in the floating HUD or on the island, and opens, explains or
 * clears what the user sees there. `raise` and `explain` ask `isInHud` at the moment of the call,
 * so the surface can change within one turn when the HUD is switched. The preview belongs to the
 * shared dictation controller instead.
 */
#include "App/Talk/TalkSurfaces.h"

#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Talk/TalkState.h"
#include "Dictation/DictationController.h"
#include "Dictation/Talk/TalkReview.h"

bool TalkSurfaces::isInHud(const AppState &app)
{
    return app.talk()->talkSurface != TalkSurface::Island && app.companion()->showFloatingVessa();
}

void TalkSurfaces::raise(AppState &app)
{
    if (isInHud(app))
        return app.companion()->hud()->expand();
    IslandState &island = *app.island();
    if (island.showSettings()) // they would cover question and answer
        island.closeSettings();
    island.open(IslandState::Opening::Doing, IslandPane::Chat);
}

void TalkSurfaces::explain(AppState &app, const QString &reason)
{
    if (!isInHud(app))
        return;
    app.companion()->hud()->expand();
    app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::System, reason);
}

void TalkSurfaces::dismissReview(AppState &app)
{
    // A review may be open in dictation or in the HUD; callers needn't know which, so both are
    // told.
    DictationController::shared().review().cancelApproval();
    app.companion()->hud()->dismissPendingTalkReview();
}

void TalkSurfaces::showPreview()
{
    DictationController::shared().setTalkPreview({}, DictationController::Preview::Active);
}

void TalkSurfaces::hidePreview()
{
    if (DictationController &dictation = DictationController::shared(); dictation.talkPreviewActive())
        dictation.setTalkPreview({}, DictationController::Preview::Inactive);
}
