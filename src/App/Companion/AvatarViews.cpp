/*
 * Wires the avatar pages, the lip sync and the HUD together by connecting their signals to calls
 * on the page pool and the look tracker. The constructor makes the connections and then registers
 * the object with `CompanionState`, whose calls for the avatar's pages arrive here from then on.
 * Pool and tracker are shared objects that are only referred to, and the destructor takes the
 * registration back.
 */
#include "App/Companion/AvatarViews.h"

#include "App/AppState.h"
#include "App/Companion/CompanionLookTracker.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "Platform/Platform.h"
#include "Voice/Speaking/Lips/LiveLipSyncBridge.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

AvatarViews::AvatarViews(AppState &app)
    : m_app(app), m_pool(AvatarWebViewPool::shared()), m_tracker(CompanionLookTracker::shared())
{
    CompanionState *companion = app.companion();
    connect(&m_pool, &AvatarWebViewPool::unusableModel, this,
            [companion](const QString &id) { companion->handleUnusableAvatar(id); });

    const LiveLipSyncBridge *lips = &LiveLipSyncBridge::shared();
    connect(lips, &LiveLipSyncBridge::lipSyncPushed, this, [this](float level) { m_pool.pushLipSync(level); });
    connect(lips, &LiveLipSyncBridge::speechVisemesPushed, this,
            [this](const QString &text, double seconds) { m_pool.pushSpeechVisemes(text, seconds); });
    connect(lips, &LiveLipSyncBridge::speechVisemesCleared, this, [this] { m_pool.clearSpeechVisemes(); });

    const CompanionHudController *hud = companion->hud();
    // A hidden head freezes the HUD's page. The tracker has to look again as well, since the HUD
    // is one of the two places where it can find a face.
    connect(hud, &CompanionHudController::isHeadVisibleChanged, this, [this, hud] {
        setFrozenByIsland(AvatarSlot::Hud, !hud->isHeadVisible());
        refreshLookTracker();
    });
    connect(hud, &CompanionHudController::flightPhaseChanged, this, &AvatarViews::refreshLookTracker);
    m_tracker.attach(app);
    // Comes last, as it emits `viewsChanged`: whoever reacts to that finds the connections made
    // and the tracker attached.
    companion->setViews(this);
}

AvatarViews::~AvatarViews()
{
    // The state holds a plain pointer, which would dangle. With null it falls back to views that
    // do nothing.
    m_app.companion()->setViews(nullptr);
}

void AvatarViews::setFrozenByIsland(AvatarSlot slot, bool isFrozen)
{
    m_pool.setFreeze(AvatarFreezeReason::Hidden, isFrozen, slot);
}

void AvatarViews::republishLastState()
{
    // A moment later, when the faces have stored the new state: the last one would bring the old model back.
    Platform::current().clock->after({}, this, [this] {
        m_pool.republishLastState(AvatarSlot::Portrait);
        m_pool.republishLastState(AvatarSlot::Hud);
    });
}

void AvatarViews::pushHudEmotion(const QString &name, std::chrono::milliseconds hold)
{
    m_pool.wakeSlot(AvatarSlot::Hud);
    m_pool.pushEmotion(name, int(hold.count()), AvatarSlot::Hud);
}

void AvatarViews::playHudLandEmote()
{
    // One time for both the smile and the look at the user, so that the gaze doesn't leave him
    // while the face still smiles.
    constexpr auto smile = 500ms;
    pushHudEmotion(u"happy"_s, smile);
    m_pool.playAnim(u"idle_loop"_s, AvatarSlot::Hud);
    m_tracker.pauseTrackingForFaceUser(smile);
}

void AvatarViews::refreshLookTracker()
{
    m_tracker.refreshFromAppState();
}

void AvatarViews::suspendLookForMotion()
{
    m_tracker.suspendForMotion();
}

void AvatarViews::resumeLookAfterMotion()
{
    m_tracker.resumeAfterMotion();
}
