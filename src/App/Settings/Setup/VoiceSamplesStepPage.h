#pragma once

#include "App/Settings/Setup/SetupPage.h"
#include "Voice/Enrollment/VoiceProfile.h"

/// Has the user read phrases aloud until the voice profile is ready.
class VoiceSamplesStepPage : public SetupPage
{
    Q_OBJECT
    SHOWN(QString, counterLine)
    SHOWN(bool, isReady)
    SHOWN(QString, phrase)
    SHOWN(bool, isRecording)
    SHOWN(bool, isSaving)
    SHOWN(QString, savedTranscript)
    SHOWN(QString, error)
    Q_PROPERTY(float level READ level NOTIFY levelChanged)

public:
    explicit VoiceSamplesStepPage(AppState &app);

    float level() const;
    Q_SIGNAL void levelChanged();
    Q_INVOKABLE void record();
    Q_INVOKABLE void stopEnrollment();

private:
    VoiceProfile countedProfile() const;
    /// Kept, and not read in the getters: reading the persona's name may write settings.
    void readPhrases();

    QString m_phrase;
    qsizetype m_phraseCount = 0;
};
