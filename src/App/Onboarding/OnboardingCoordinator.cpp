/*
 * Leads the user through the steps of the setup. `start` resets the state and shows the first step
 * of the chosen path, `advance` goes on once `canAdvance` allows it, and `finish` stores that this
 * version was completed, while `skipAll` stores nothing of the kind. Moves forwards and back are
 * worked out from the index of the present step in the path. Permission steps go on through
 * `refreshPermissionStepIfReady` once access is granted, and the drills of the tutorial are ticked
 * off by what the user types and says.
 */
#include "App/Onboarding/OnboardingCoordinator.h"

#include "App/Onboarding/InstalledAppProbe.h"
#include "App/Onboarding/OnboardingProvider.h"
#include "Desktop/AccessibilityGate.h"
#include "Desktop/AccessibilitySwitch.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Microphone.h"
#include "Platform/Facilities/Permissions.h"
#include "Platform/Platform.h"
#include "Settings/BrillhavenSettings.h"
#include "Voice/Enrollment/VoiceEnrollmentService.h"
#include "Voice/Persona/VessaPersonality.h"

#include <QMetaProperty>

using namespace Qt::StringLiterals;
using Step = OnboardingStep;

constexpr QStringView completedKey = u"bh.onboarding.completedAt";
constexpr QStringView versionKey = u"bh.onboarding.version";
// Raising this brings the setup back for users who completed an older one: a stored 3 is less than
// 4. A missing version counts as 0.
constexpr qint64 currentVersion = 4;

static bool isGranted(Permission permission)
{
    return Platform::current().permissions->isGranted(permission);
}

/// True if the step asks for permissions and they are granted.
static bool hasItsPermissions(Step step)
{
    switch (step) {
    case Step::Microphone: return isGranted(Permission::Microphone);
    case Step::SpeechRecognition: return isGranted(Permission::SpeechRecognition);
    case Step::Accessibility: return AccessibilityGate::isTrusted();
    case Step::Permissions: return AccessibilityGate::isTrusted() && isGranted(Permission::Microphone);
    default: return false;
    }
}

OnboardingCoordinator &OnboardingCoordinator::shared()
{
    return Platform::current().shared<OnboardingCoordinator>();
}

OnboardingCoordinator::OnboardingCoordinator()
{
    using Self = OnboardingCoordinator;
    // Passes the notify signals of all properties on as `changed`, so a new property needs no line
    // here. The offset leaves out the properties of the base classes.
    for (int index = staticMetaObject.propertyOffset(); index < staticMetaObject.propertyCount(); ++index)
        connect(this, staticMetaObject.property(index).notifySignal(), this, QMetaMethod::fromSignal(&Self::changed));
    for (const auto change :
         {&Self::isPresentedChanged, &Self::stepChanged, &Self::tutorialDrillChanged, &Self::completedDrillsChanged})
        connect(this, change, this, &Self::drillsChanged);
}

bool OnboardingCoordinator::needsOnboarding()
{
    const PreferenceStore &store = BrillhavenSettings::liveStore();
    return !store.value(completedKey) || store.wholeNumber(versionKey).value_or(0) < currentVersion;
}

void OnboardingCoordinator::start(Force force, Path path)
{
    // A forced start ignores both an earlier completion and a skip in this launch.
    if (force == Force::No && (m_postponedThisLaunch || !needsOnboarding()))
        return;
    m_postponedThisLaunch = false;
    m_path = path;
    m_voiceSamplesSince = {};
    // `this->` is needed because the parameter hides the method. `m_path` must be set by now, as
    // the method reads it.
    setStep(this->path().first());

    setTutorialDrill(TutorialDrill::TypePaste);
    setCompletedDrills({});
    setTutorialDraft({});
    setTutorialTalkDraft({});
    setLastEnrollmentTranscript({});
    VoiceEnrollmentService::shared().load();

    // The setup is shown without waiting for the scan, and the proposals follow when it ends. The
    // token is renewed on each start, so that the result of an earlier scan can be dropped.
    Background::run(this, InstalledAppProbe::scan,
                    [this, stop = m_scan.renew()](const QList<OnboardingNeighbor> &found) {
                        if (stop.stop_requested())
                            return;
                        const CodingSurfacePolicy::Guess guess = CodingSurfacePolicy::guess(found);
                        setDetected(found);
                        setPreferredIde(guess.ide);
                        setPreferredTui(guess.tui);
                    });
    setWantDefault({});
    setResolvedClashIDs({});
    setCodingSurface({});

    const auto saved = OnboardingProvider::inUse();
    setProviderID(saved ? saved->id : QString());
    setProviderKey({});
    forgetProviderTest();
    // A provider that is in use already counts as tested, so `advance` passes the Brain step
    // without another check.
    setProviderTested(saved.has_value());
    setIsPresented(true);
}

void OnboardingCoordinator::skipAll()
{
    VoiceEnrollmentService::shared().cancelRecording();
    // Keeps an unforced `start` from showing the setup again in this launch.
    m_postponedThisLaunch = true;
    setIsPresented(false);
}

void OnboardingCoordinator::finish()
{
    VoiceEnrollmentService::shared().cancelRecording();
    setIsPresented(false);
    PreferenceStore &store = BrillhavenSettings::liveStore();
    // Seconds since the epoch, with the milliseconds as a fraction: 1500 ms become 1.5.
    // `needsOnboarding` only asks whether the value is there.
    store.set(completedKey, double(Platform::current().clock->now().toMSecsSinceEpoch()) / 1000);
    store.set(versionKey, currentVersion);
    store.flush();
    Q_EMIT finished();
}

const QList<Step> &OnboardingCoordinator::path() const
{
    return m_path == Path::Full ? OnboardingSurface::fullPath() : OnboardingSurface::defaultPath();
}

void OnboardingCoordinator::setStep(Step step)
{
    // Steps are changed through this method, so a recording ends whichever way the user leaves the
    // voice samples. Setting the same step again lets it run on.
    if (m_step == Step::VoiceSamples && step != Step::VoiceSamples)
        VoiceEnrollmentService::shared().cancelRecording();
    writeStep(step);
}

bool OnboardingCoordinator::canAdvance() const
{
    // Without a microphone the user can go on: everything but speech works.
    const bool hasNoMicrophone = Platform::current().microphone->isKnownToBeAbsent();
    switch (step()) {
    case Step::DefaultChoice: return wantDefault().has_value();
    case Step::Microphone: return hasItsPermissions(step()) || hasNoMicrophone;
    // A missing microphone makes up only for its own permission; accessibility is still required.
    case Step::Permissions: return hasItsPermissions(step()) || (hasNoMicrophone && AccessibilityGate::isTrusted());
    case Step::SpeechRecognition:
    case Step::Accessibility: return hasItsPermissions(step());
    case Step::VoiceSamples: return VoiceEnrollmentService::shared().profile().isReady();
    case Step::Tutorial: return completedDrills().size() == Cases::all<TutorialDrill>().size();
    case Step::Surface: return codingSurface().has_value();
    case Step::Spawn: return spawnVerified();
    default: return true;
    }
}

void OnboardingCoordinator::advance()
{
    // A step outside the path would have the index -1, and the sum below would lead back to the
    // first step.
    if (!canAdvance() || !path().contains(step()))
        return;
    if (step() == Step::Accessibility || step() == Step::Permissions) {
        // Now, and not when it is first needed: some programs heed it only when they start.
        AccessibilitySwitch::shared().switchOn();
    }
    // "Next" also checks and uses the chosen provider. If the check has failed, the user may go on without it.
    if (step() == Step::Brain && !providerID().isEmpty() && !providerTested() && !providerError())
        return testProvider(Then::Advance);
    qsizetype next = path().indexOf(step()) + 1;
    // `canAdvance` has made sure that there is a choice to read. It settles the hotkeys, so Scan
    // and Keys are passed over if they come next: with DefaultChoice at 2, Scan at 3 and Keys at
    // 4, `next` goes from 3 to 5.
    if (step() == Step::DefaultChoice) {
        *wantDefault() ? chooseBrillhavenForTalkAndType() : applyResolvedHotkeys();
        while (next < path().size() && (path()[next] == Step::Scan || path()[next] == Step::Keys))
            ++next;
    }
    if (next == path().size())
        return finish();
    // Before the step changes, so that its page doesn't start with an old transcript or drill.
    prepare(path()[next]);
    setStep(path()[next]);
}

void OnboardingCoordinator::prepare(Step step)
{
    if (step == Step::VoiceSamples) {
        setLastEnrollmentTranscript({});
    } else if (step == Step::Tutorial) { // drills that were done before the user went back stay done
        const auto drills = Cases::all<TutorialDrill>();
        const auto next = std::ranges::find_if_not(
            drills, [done = completedDrills()](TutorialDrill drill) { return done.contains(int(drill)); });
        // With every drill done, the tutorial shows the first one again.
        setTutorialDrill(next == drills.end() ? TutorialDrill::TypePaste : *next);
    }
}

void OnboardingCoordinator::back()
{
    // The test covers the first step, at 0, and a step outside the path, at -1.
    if (const qsizetype index = path().indexOf(step()); index > 0)
        setStep(path()[index - 1]);
}

void OnboardingCoordinator::goToCrumb(Step target)
{
    if (isCrumbDone(target))
        setStep(target);
}

bool OnboardingCoordinator::isCrumbDone(Step step) const
{
    return path().contains(step) && path().indexOf(step) < path().indexOf(m_step);
}

QString OnboardingCoordinator::progressLabel() const
{
    // A step outside the path is shown as 1, since its index of -1 is raised to 0 before 1 is
    // added.
    return u"%1 / %2"_s.arg(std::max<qsizetype>(path().indexOf(step()), 0) + 1).arg(path().size());
}

void OnboardingCoordinator::recordVoiceAgain()
{
    m_voiceSamplesSince = Platform::current().clock->now();
    setStep(Step::VoiceSamples);
}

void OnboardingCoordinator::skipEnrollment()
{
    if (!path().contains(Step::Tutorial))
        return advance();
    // Goes round `canAdvance`, which would demand a finished voice profile, so the preparation
    // done by `advance` has to be repeated here.
    prepare(Step::Tutorial);
    setStep(Step::Tutorial);
}

void OnboardingCoordinator::skipTutorial()
{
    // 0 if the path has no tutorial, and the size of the path if the tutorial is its last step;
    // both finish the setup.
    const qsizetype next = path().indexOf(Step::Tutorial) + 1;
    if (next > 0 && next < path().size())
        setStep(path()[next]);
    else
        finish();
}

bool OnboardingCoordinator::refreshPermissionStepIfReady()
{
    // Counts up on every call, granted or not, so that its value differs each time.
    setConditionsRevision(conditionsRevision() + 1);
    // False for steps that ask for no permission, so those never go on by themselves. Where it is
    // true, `canAdvance` holds as well.
    if (!hasItsPermissions(step()))
        return false;
    advance();
    return true;
}

bool OnboardingCoordinator::isDrillActive(TutorialDrill drill) const
{
    return isTutorialShown() && tutorialDrill() == drill && !completedDrills().contains(int(drill));
}

void OnboardingCoordinator::markDrillComplete(TutorialDrill drill)
{
    // A set, so a drill completed twice counts once when `canAdvance` compares the sizes.
    setCompletedDrills(completedDrills() | QSet{int(drill)});
    if (drill == TutorialDrill::TalkConfirm)
        setTutorialTalkDraft({});
    else if (drill == TutorialDrill::TypePaste)
        setTutorialDraft({});
    // The drills follow the order of their values, so the next is one higher; after HoverMinimize
    // the drill stays as it is.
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
    // The condition is tested again when the queued call runs, since the draft may have changed by
    // then. If several calls are queued, the first completes the drill and the others find it no
    // longer active.
    if (isMet()) // not at once: the code that changes the draft may not have finished
        QMetaObject::invokeMethod(this, completeIfMet, Qt::QueuedConnection);
}

void OnboardingCoordinator::ingestTalkDrillTranscript(const QString &text)
{
    if (!isTalkConfirmDrillActive() || text.trimmed().isEmpty())
        return;
    // Kept even if the phrase doesn't match; on a match, `markDrillComplete` empties it again.
    setTutorialTalkDraft(text.trimmed());
    if (TutorialDrills::matchesTalkPhrase(text, VessaPersonality::currentName()))
        markDrillComplete(TutorialDrill::TalkConfirm);
}

#include "moc_OnboardingCoordinator.cpp"
