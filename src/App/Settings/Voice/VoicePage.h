/*
 * Declares the page that adds voice selection and samples to the inherited engine and verbosity
 * choices.
 */
#pragma once

#include "App/Settings/Voice/SpokenReplyPage.h"

/// How replies sound, with OpenAI's voices.
class VoicePage : public SpokenReplyPage
{
    Q_OBJECT
    SHOWN(QString, readiness)
    SHOWN(QString, sampleCaption)
    SHOWN_CONSTANT(QStringList, voices)
    SHOWN(QString, selectedVoice)
    SHOWN(QString, playingVoice)
    SHOWN(QString, samplePhrase)

public:
    explicit VoicePage(AppState &app);

    Q_INVOKABLE void chooseVoice(const QString &voice);
    Q_INVOKABLE void previewVoice(const QString &voice);

private:
    // Decides which of the two stored voices the getters and invokables work on.
    bool isRivudero() const;
};
