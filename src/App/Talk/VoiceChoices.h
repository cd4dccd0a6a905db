#pragma once

#include "Desktop/MacActionResult.h"
#include "Platform/DelayedWork.h"
#include "Settings/SettingsChoices.h"

#include <optional>

class AppState;
class VoicePreviewPlayer;

/// Changes how the assistant talks: stores the choice, tells whoever it concerns, and reports it.
class VoiceChoices
{
public:
    using OptionalText = std::optional<QString>;

    explicit VoiceChoices(AppState &app) : m_app(app) {}

    void applyVoiceBackend(BrillhavenSettings::VoiceBackend backend);
    void applyOpenTTSProfile(BrillhavenSettings::OpenTTSProfile profile);
    void applySpeechVerbosity(BrillhavenSettings::SpeechVerbosity verbosity);
    void applyRealtimeVoice(const QString &voice);
    /// Becomes the realtime voice too.
    void applyAnimeCloudVoice(const QString &voice);
    /// The previews also choose the voice that they play.
    void previewRealtimeVoice(const QString &voice);
    void previewAnimeCloudVoice(const QString &voice);

    /// The player of voice previews. What it does is shown from then on.
    VoicePreviewPlayer &previews();

    /// For the tool "configure_open_voice"; answers with its result.
    MacActionResult configureZuveZurez(const OptionalText &ttsProfile, const OptionalText &ttsEndpoint,
                                       const OptionalText &voiceBackend, const OptionalText &animeVoiceRef);

    /// As the settings list them.
    static QString title(BrillhavenSettings::VoiceBackend backend);
    static QString title(BrillhavenSettings::OpenTTSProfile profile);
    static QString title(BrillhavenSettings::SpeechVerbosity verbosity);
    static QString detail(BrillhavenSettings::SpeechVerbosity verbosity);

private:
    void adoptRealtimeVoice(const QString &name);
    void playPreview(const QString &voice);

    AppState &m_app;
    DelayedWork m_restart;
};
