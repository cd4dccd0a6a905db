/*
 * Holds two levels as properties for views; a setter limits its value to the range and signals
 * only a change that `differs` lets through.
 */
#include "Voice/Speaking/Lips/SpeechLevelsStore.h"

#include "Platform/Platform.h"

SpeechLevelsStore &SpeechLevelsStore::shared()
{
    return Platform::current().shared<SpeechLevelsStore>();
}

bool SpeechLevelsStore::differs(float level, float former, float threshold)
{
    // A step from 0.02 to 0 is below the thresholds, yet counts, or views would never come to
    // rest.
    return std::abs(level - former) > threshold || (level == 0) != (former == 0);
}

void SpeechLevelsStore::setLipSync(float level)
{
    level = std::clamp(level, 0.f, 1.f);
    if (!differs(level, m_lipSyncLevel, 0.03f))
        return;
    m_lipSyncLevel = level;
    Q_EMIT lipSyncLevelChanged();
}

void SpeechLevelsStore::setMic(float level)
{
    level = std::clamp(level, 0.f, 1.f);
    if (!differs(level, m_micLevel, 0.035f))
        return;
    m_micLevel = level;
    Q_EMIT micLevelChanged();
}

#include "moc_SpeechLevelsStore.cpp"
