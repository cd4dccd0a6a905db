/*
 * Filters the loudness of the spoken reply and of the microphone before it reaches the lips, the
 * meters and the speech gate. Levels under a floor become 0, and the shared store is written only
 * when the value differs enough from the one it holds. Speech levels count only while the talk
 * status is Speaking; at other times they close the lips and end the gate's speaking.
 */
#include "App/Talk/TalkLevels.h"

#include "App/AppState.h"
#include "App/Companion/CompanionState.h"
#include "App/Island/IslandState.h"
#include "App/Talk/TalkState.h"
#include "Voice/Hearing/SpeechActivityGate.h"
#include "Voice/Speaking/Lips/LiveLipSyncBridge.h"
#include "Voice/Speaking/Lips/SpeechLevelsStore.h"

constexpr float quietestLipLevel = 0.035f;
constexpr float lipLevelStep = 0.03f;
constexpr float quietestMicLevel = 0.02f;
constexpr float micLevelStep = 0.035f;

/// Of all that follows the levels, the settings show only the mascot.
bool TalkLevels::areMetersSeen() const
{
    return !m_app.island()->showSettings()
        || m_app.companion()->avatarStyle() == BrillhavenSettings::AvatarStyle::Mascot;
}

void TalkLevels::applySpeechLipLevel(float level)
{
    const TalkState &talk = *m_app.talk();
    SpeechLevelsStore &store = SpeechLevelsStore::shared();
    if (talk.status() != AgentStatus::Speaking) {
        // Clears only if something is left to clear or a late level has come in, so repeated zeros
        // cost nothing.
        if (store.lipSyncLevel() != 0 || level > 0)
            clearLips();
        talk.speechActivityGate().endSpeakingToward(talk.isListening() ? BodyActivity::Listening : BodyActivity::Idle);
        return;
    }
    const float gated = level < quietestLipLevel ? 0 : level;
    // The lip bridge and the gate get the level even when no meter is seen. Only the store is
    // spared.
    LiveLipSyncBridge::shared().pushAudioLevel(gated);
    if (areMetersSeen() && SpeechLevelsStore::differs(gated, store.lipSyncLevel(), lipLevelStep))
        store.setLipSync(gated);
    talk.speechActivityGate().notePlaybackLevel(gated);
}

void TalkLevels::applyMicLevel(float level)
{
    SpeechLevelsStore &store = SpeechLevelsStore::shared();
    // For example, 0.015 becomes 0 and 1.3 becomes 1.
    const float gated = level < quietestMicLevel ? 0 : std::min(level, 1.f);
    // A zero may pass while the meters are hidden, so that an old level doesn't stay in the store
    // until they are seen again.
    if ((areMetersSeen() || gated == 0) && SpeechLevelsStore::differs(gated, store.micLevel(), micLevelStep))
        store.setMic(gated);
}

void TalkLevels::clearLips()
{
    LiveLipSyncBridge::shared().clear();
    SpeechLevelsStore::shared().setLipSync(0);
}

void TalkLevels::clear()
{
    clearLips();
    SpeechLevelsStore::shared().setMic(0);
}
