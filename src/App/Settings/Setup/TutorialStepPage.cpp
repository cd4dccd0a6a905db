/*
 * Guides the user through the drills and shows live what is being dictated. The coordinator holds
 * the present drill and the drafts, the dictation controller supplies the words being heard, and
 * the island is opened, closed and measured to suit the drill. Some drills are completed by what
 * the user does, such as changing the island's pane, and `markDrillComplete` completes the present
 * one directly.
 */
#include "App/Settings/Setup/TutorialStepPage.h"

#include "App/AppState.h"
#include "App/Companion/CompanionState.h"
#include "App/Island/IslandState.h"
#include "Dictation/DictationController.h"
#include "Island/Panel/IslandPanel.h"
#include "Platform/Facilities/Screens.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// How long the island is given to open before its frame is measured.
constexpr auto timeToOpen = 600ms;

static DictationController &dictation()
{
    return DictationController::shared();
}

TutorialStepPage::TutorialStepPage(AppState &app) : SetupPage(app)
{
    follow(app.companion(), &CompanionState::companionNameChanged);
    follow(&dictation(), &DictationController::phaseChanged, &DictationController::livePreviewChanged,
           &DictationController::isAwaitingApprovalChanged, &DictationController::approvalDraftChanged,
           &DictationController::talkPreviewActiveChanged, &DictationController::talkPreviewChanged);
    connect(&m_onboarding, &OnboardingCoordinator::tutorialDrillChanged, this,
            &TutorialStepPage::holdIslandIfSessionsDrillBegins);
    connect(app.island(), &IslandState::surfaceChanged, this, &TutorialStepPage::makeRoomForIsland);
    // The signal tells only of later changes, so a page that opens on the Sessions drill needs
    // this call.
    holdIslandIfSessionsDrillBegins();

    // The signal also comes when the same pane is set again, which doesn't complete the drill.
    connect(app.island(), &IslandState::islandPaneChanged, this, [this, pane = app.island()->islandPane()]() mutable {
        // `pane` remembers the pane of the last signal and holds the present one after the
        // exchange. Chat to Sessions counts as new, Sessions to Sessions doesn't.
        const bool isNew = std::exchange(pane, m_app.island()->islandPane()) != m_app.island()->islandPane();
        if (isNew && pane == IslandPane::Sessions && m_onboarding.isSessionsDrillActive())
            m_onboarding.markDrillComplete(TutorialDrill::Sessions);
    });
}

QString TutorialStepPage::drill() const
{
    return Cases::rawValue(m_onboarding.tutorialDrill());
}

QString TutorialStepPage::title() const
{
    return TutorialDrills::title(m_onboarding.tutorialDrill(), m_app.companion()->companionName());
}

QString TutorialStepPage::instruction() const
{
    return TutorialDrills::instruction(m_onboarding.tutorialDrill(), typeLabel(), talkLabel());
}

QString TutorialStepPage::keyChip() const
{
    switch (m_onboarding.tutorialDrill()) {
    case TutorialDrill::TypePaste: return typeLabel();
    case TutorialDrill::TalkConfirm: return talkLabel();
    case TutorialDrill::Sessions: return u"Tabs"_s;
    case TutorialDrill::HoverMinimize: break;
    }
    return u"Pointer"_s;
}

QString TutorialStepPage::completionTitle() const
{
    return m_onboarding.tutorialDrill() == TutorialDrill::Sessions ? u"I’m on Sessions"_s : u"I did it"_s;
}

QString TutorialStepPage::counterLine() const
{
    // The 4 is the number of drills that `keyChip` tells apart, and has to change with them.
    return u"Completed: %1 of 4"_s.arg(m_onboarding.completedDrills().size());
}

QString TutorialStepPage::greeting() const
{
    return u"“Hey %1, what’s up?”"_s.arg(m_app.companion()->companionName());
}

QString TutorialStepPage::typePasteText() const
{
    const bool isHearing = m_onboarding.isTypePasteDrillActive() && dictation().phase() == DictationPhase::Recording;
    // While nothing has been heard yet, the draft stays visible instead of an empty field.
    return isHearing && !dictation().livePreview().isEmpty() ? dictation().livePreview() : m_onboarding.tutorialDraft();
}

QString TutorialStepPage::talkText() const
{
    // The text awaiting approval comes first, then the preview, then the stored draft. Empty texts
    // are passed over.
    if (m_onboarding.isTalkConfirmDrillActive()) {
        if (dictation().isAwaitingApproval() && !dictation().approvalDraft().isEmpty())
            return dictation().approvalDraft();
        if (dictation().talkPreviewActive() && !dictation().talkPreview().isEmpty())
            return dictation().talkPreview();
    }
    return m_onboarding.tutorialTalkDraft();
}

double TutorialStepPage::islandBottom() const
{
    // Drills before `TalkConfirm` report 0 even if `m_islandBottom` still holds an earlier
    // measurement.
    return m_onboarding.tutorialDrill() < TutorialDrill::TalkConfirm ? 0 : m_islandBottom;
}

void TutorialStepPage::editTypePasteText(const QString &text)
{
    // The draft has to be stored first, as the evaluation that follows gets no text of its own.
    m_onboarding.setTutorialDraft(text);
    m_onboarding.evaluateTypePasteDrillCompletion();
}

void TutorialStepPage::editTalkText(const QString &text)
{
    // During an approval `talkText` prefers the controller's draft, so an edit that reached only
    // the coordinator would not be shown.
    if (dictation().isAwaitingApproval())
        dictation().setApprovalDraft(text);
    m_onboarding.setTutorialTalkDraft(text);
}

void TutorialStepPage::markDrillComplete()
{
    // Kept before completing it, because the coordinator may move on to another drill, and the
    // test below is about the one just finished.
    const TutorialDrill drill = m_onboarding.tutorialDrill();
    m_onboarding.markDrillComplete(drill);
    if (drill == TutorialDrill::Sessions) // the next drill begins with a closed island
        m_app.island()->minimizeIsland(IslandHoverExpandPolicy::MinimizeReason::OnboardingShown);
}

void TutorialStepPage::holdIslandIfSessionsDrillBegins()
{
    const TutorialDrill drill = m_onboarding.tutorialDrill();
    // `m_shownDrill` starts empty, so the first call counts as a change. From `TalkConfirm` to
    // `Sessions` the island opens; a second signal for `Sessions` stops here.
    if (std::exchange(m_shownDrill, drill) == drill || drill != TutorialDrill::Sessions)
        return;
    // Opens on Chat because the drill is completed by changing to Sessions. Opening there would
    // leave the user nothing to do.
    m_app.island()->open(IslandState::Opening::Result, IslandPane::Chat);
    makeRoomForIsland();
}

void TutorialStepPage::makeRoomForIsland()
{
    IslandState &island = *m_app.island();
    // A closed island gives its room back at once, but only up to `TalkConfirm`. In later drills
    // the last measurement stays, so the page doesn't jump as the island opens and closes.
    if (!island.isExpanded() && m_onboarding.tutorialDrill() <= TutorialDrill::TalkConfirm) {
        m_islandBottom = 0;
        Q_EMIT changed();
    }
    Platform::current().clock->after(timeToOpen, this, [this, &island] {
        // Asked again after the wait, since the island may have closed meanwhile; the old value is
        // then kept.
        if (island.isExpanded())
            m_islandBottom = Platform::current().screens->toQt(island.panel().sharedVisualIslandFrame()).bottom();
        Q_EMIT changed();
    });
}

#include "moc_TutorialStepPage.cpp"
