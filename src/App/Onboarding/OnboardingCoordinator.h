#pragma once

#include "App/Onboarding/OnboardingSpawnRecipe.h"
#include "App/Onboarding/OnboardingStep.h"
#include "App/Onboarding/TutorialDrill.h"
#include "Platform/Force.h"
#include "Platform/Published.h"
#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QDateTime>
#include <QSet>

/// Where the user is in the first-run setup, what they have answered, and the rules for going on.
class OnboardingCoordinator : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, isPresented, setIsPresented)
    PUBLISHED(OnboardingStep, step, writeStep, OnboardingStep::Welcome)
    PUBLISHED(int, conditionsRevision, setConditionsRevision) ///< grows when permissions may have changed

    PUBLISHED(QList<OnboardingNeighbor>, detected, setDetected)
    PUBLISHED_OPTIONAL(bool, wantDefault, setWantDefault) ///< false: another dictation program keeps its keys
    PUBLISHED(QSet<QString>, resolvedClashIDs, setResolvedClashIDs)

    PUBLISHED(QString, lastEnrollmentTranscript, setLastEnrollmentTranscript)
    PUBLISHED(bool, enrollmentBusy, setEnrollmentBusy)

    PUBLISHED(TutorialDrill, tutorialDrill, setTutorialDrill, TutorialDrill::TypePaste)
    PUBLISHED(QSet<int>, completedDrills, setCompletedDrills)
    PUBLISHED(QString, tutorialDraft, setTutorialDraft)
    PUBLISHED(QString, tutorialTalkDraft, setTutorialTalkDraft)

    PUBLISHED_OPTIONAL(CodingSurfaceKind, codingSurface, setCodingSurface)
    PUBLISHED(QString, preferredIde, setPreferredIde, QStringLiteral("cursor"))
    PUBLISHED(QString, preferredTui, setPreferredTui, QStringLiteral("ghostty"))

    PUBLISHED(QString, providerID, writeProviderID)
    PUBLISHED(QString, providerKey, writeProviderKey)
    PUBLISHED(bool, providerTested, setProviderTested)
    PUBLISHED_OPTIONAL(QString, providerError, setProviderError)

    PUBLISHED(bool, spawnVerified, setSpawnVerified)
    PUBLISHED(bool, isSpawning, setIsSpawning)
    PUBLISHED(QString, lastSpawnDetail, setLastSpawnDetail)
    PUBLISHED(bool, hasSpawned, setHasSpawned) ///< the last launch check found its program

public:
    using Step = OnboardingStep;
    using TutorialDrill = ::TutorialDrill;
    enum class Path { Default, Full };

    static OnboardingCoordinator &shared();
    OnboardingCoordinator();

    static bool needsOnboarding();
    /// Without `Force::Yes` it does nothing if the setup is finished or was put off. Installed programs are looked for in
    /// the background.
    void start(Force force, Path path);
    /// Puts the setup off until the next launch.
    void skipAll();
    bool isPutOff() const { return m_postponedThisLaunch; }
    void finish();
    /// Brings the window to the front, while the setup is presented.
    void showWindow() { Q_EMIT windowWanted(); }

    const QList<Step> &path() const;
    /// Leaving the voice samples ends their recording.
    void setStep(Step step);
    bool canAdvance() const;
    void advance();
    void back();
    /// Goes back to a step that is done; does nothing for others.
    void goToCrumb(Step target);
    bool isCrumbDone(Step step) const;
    QString progressLabel() const;
    /// Goes to the voice samples. Those that exist already don't count there.
    void recordVoiceAgain();
    const QDateTime &voiceSamplesSince() const { return m_voiceSamplesSince; }
    void skipEnrollment();
    void skipTutorial();

    /// Advances if the step's permission is granted, and says whether it did.
    bool refreshPermissionStepIfReady();

    bool isTutorialShown() const { return isPresented() && step() == Step::Tutorial; }
    bool isTypePasteDrillActive() const { return isDrillActive(TutorialDrill::TypePaste); }
    bool isTalkConfirmDrillActive() const { return isDrillActive(TutorialDrill::TalkConfirm); }
    bool isSessionsDrillActive() const { return isDrillActive(TutorialDrill::Sessions); }
    void markDrillComplete(TutorialDrill drill);
    /// To be called after `tutorialDraft` was changed.
    void evaluateTypePasteDrillCompletion();
    /// Takes the final transcript of a spoken turn. If it completes the drill, `tutorialTalkDraft` is empty again.
    void ingestTalkDrillTranscript(const QString &text);

    bool clashStillLive() const;
    void chooseBrillhavenForTalkAndType();
    void applyResolvedHotkeys();

    /// If the value is new, the result of the last test is forgotten.
    void setProviderID(const QString &id);
    void setProviderKey(const QString &key);
    void forgetProviderTest();
    enum class Then { Stay, Advance };
    /// Tests the provider in the background. If it passes, it becomes the brain.
    void testProvider(Then then = Then::Stay);

    OnboardingSpawnRecipe spawnRecipe() const;
    QCoro::Task<> spawnTest();

Q_SIGNALS:
    /// With each change of a published member.
    void changed();
    void drillsChanged();
    void windowWanted();
    /// The system's settings have opened, and the setup's window would cover them.
    void windowInTheWay();
    void houseBrainChanged();
    void finished();

private:
    bool isDrillActive(TutorialDrill drill) const;
    void prepare(Step step);
    void applyProviderToHouseBrain();

    bool m_postponedThisLaunch = false;
    Path m_path = Path::Default;
    QDateTime m_voiceSamplesSince;
    StopScope m_scan;
    StopScope m_providerTest;
    StopScope m_life;
};
