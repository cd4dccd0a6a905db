#include "App/Onboarding/OnboardingCoordinator.h"

#include "Voice/Persona/VessaPersonality.h"

bool OnboardingCoordinator::isDrillActive(TutorialDrill drill) const
{
    return isTutorialShown() && tutorialDrill() == drill && !completedDrills().contains(int(drill));
}

void OnboardingCoordinator::markDrillComplete(TutorialDrill drill)
{
    setCompletedDrills(completedDrills() | QSet{int(drill)});
    if (drill == TutorialDrill::TalkConfirm)
        setTutorialTalkDraft({});
    else if (drill == TutorialDrill::TypePaste)
        setTutorialDraft({});
    if (drill != TutorialDrill::HoverMinimize)
        setTutorialDrill(TutorialDrill(int(drill) + 1));
}

void OnboardingCoordinator::evaluateTypePasteDrillCompletion()
{
    const auto isMet = [this] {
        return isTypePasteDrillActive() && TutorialDrills::matchesTypePastePhrase(tutorialDraft());
    };
    const auto completeIfMet = [this, isMet] {
        if (isMet())
            markDrillComplete(TutorialDrill::TypePaste);
    };
    if (isMet()) // not at once: whoever changes the field may not have finished
        QMetaObject::invokeMethod(this, completeIfMet, Qt::QueuedConnection);
}

void OnboardingCoordinator::ingestTalkDrillTranscript(const QString &text)
{
    if (!isTalkConfirmDrillActive() || text.trimmed().isEmpty())
        return;
    setTutorialTalkDraft(text.trimmed());
    if (TutorialDrills::matchesTalkPhrase(text, VessaPersonality::currentName()))
        markDrillComplete(TutorialDrill::TalkConfirm);
}
