#pragma once

#include <QObject>

/// The levels that views animate from, from 0 to 1. Small changes are left out.
class SpeechLevelsStore : public QObject
{
    Q_OBJECT
    Q_PROPERTY(float lipSyncLevel READ lipSyncLevel NOTIFY lipSyncLevelChanged)
    Q_PROPERTY(float micLevel READ micLevel NOTIFY micLevelChanged)

public:
    static SpeechLevelsStore &shared();

    float lipSyncLevel() const { return m_lipSyncLevel; }
    float micLevel() const { return m_micLevel; }
    void setLipSync(float level);
    void setMic(float level);

    /// Whether the levels differ by more than the threshold, or only one of them is silence.
    static bool differs(float level, float former, float threshold);

Q_SIGNALS:
    void lipSyncLevelChanged();
    void micLevelChanged();

private:
    float m_lipSyncLevel = 0;
    float m_micLevel = 0;
};
