#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"

/// How replies sound: the engine, the spoken detail, and OpenAI's voices.
class VoicePage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QString, readiness)
    SHOWN_CONSTANT(QList<SettingsChoice>, engines)
    SHOWN(QString, engine)
    SHOWN_CONSTANT(QList<SettingsChoice>, verbosities)
    SHOWN(QString, verbosity)

    SHOWN(QString, sampleCaption)
    SHOWN_CONSTANT(QStringList, voices)
    SHOWN(QString, selectedVoice)
    SHOWN(QString, playingVoice)
    SHOWN(QString, samplePhrase)

public:
    explicit VoicePage(AppState &app);

    Q_INVOKABLE void chooseEngine(const QString &id);
    Q_INVOKABLE void chooseVerbosity(const QString &id);
    Q_INVOKABLE void chooseVoice(const QString &voice);
    Q_INVOKABLE void previewVoice(const QString &voice);

private:
    bool isRivudero() const;
};
