#pragma once

#include "App/Activity/ActivityState.h"
#include "Island/VoiceGlowPolicy.h"
#include "Notch/Style/FrameTicker.h"
#include "Notch/Style/OutlineItem.h"

#include <QColor>

/// A halo along the island's outline that pulses with the voices.
class IslandVoiceGlowBorder : public OutlineItem
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(BrillhavenSettings::VoiceMeterStyle, style, setStyle)
    PUBLISHED(double, micLevel, setMicLevel)
    PUBLISHED(double, speechLevel, setSpeechLevel)
    PUBLISHED(bool, userActive, setUserActive)
    PUBLISHED(bool, herActive, setHerActive)
    PUBLISHED(bool, thinking, setThinking)
    PUBLISHED(QColor, userColor, setUserColor)
    PUBLISHED(QColor, herColor, setHerColor)

public:
    IslandVoiceGlowBorder();

private:
    int reach() const override;
    QImage picture(const Sample &sample) override;

    VoiceGlowPolicy::Activity activity() const;
    void pauseOrResume();
    void advance();
    QList<QRgb> colorsByDistance() const;

    FrameTicker m_ticker;
    bool m_isPaused = true;
    double m_phase = 0; ///< summed up step by step: time × tempo would jump with every change of tempo
    Sample m_measured;
    QImage m_distances;
};
