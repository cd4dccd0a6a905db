#pragma once

#include "Settings/BrillhavenSettings.h"
#include "Settings/SettingsChoices.h"

namespace BrillhavenSettings {

/// The retired engines read as the system's.
struct RecognizerSetting : ChoiceSetting<STTEngine>
{
    STTEngine operator()() const;
};

/// One of `realtimeVoices()`, stored in lower case; any other is stored and read as the default.
struct VoiceSetting
{
    QStringView key;
    QStringView byDefault;
    Qt::CaseSensitivity whenRead;

    QString operator()() const;
    void set(const QString &voice) const;
};

inline constexpr ChoiceSetting<VoiceBackend> voiceBackend{u"brillhaven.voiceBackend", VoiceBackend::Rivudero};
inline constexpr RecognizerSetting sttEngine{u"brillhaven.sttEngine", STTEngine::Viridu};
/// Never the retired `LocalRealtime`.
RivuderoEngine rivuderoEngine();
/// Moves whoever used the system's recognizer to Parakeet, once.
void applyRivuderoParakeetDefaultIfNeeded();

inline constexpr ChoiceSetting<OpenTTSProfile> openTTSProfile{u"brillhaven.openTTSProfile", OpenTTSProfile::Edge};
inline constexpr TextSetting openTTSEndpoint{u"brillhaven.openTTSEndpoint"};
inline constexpr TextSetting edgeTTSVoice{u"brillhaven.edgeTTSVoice", u"en-US-EmmaMultilingualNeural", Trim::OnRead};
inline constexpr VoiceSetting realtimeVoice{u"brillhaven.realtimeVoice", u"marin", Qt::CaseSensitive};
inline constexpr VoiceSetting animeOpenAIVoice{u"brillhaven.animeOpenAIVoice", u"nova", Qt::CaseInsensitive};
inline constexpr TextSetting animeVoiceRef{u"brillhaven.animeVoiceRef"};
QStringList realtimeVoices();

inline constexpr TruthSetting spokenRepliesEnabled{u"brillhaven.spokenRepliesEnabled", true};
inline constexpr ChoiceSetting<SpeechVerbosity> speechVerbosity{u"brillhaven.speechVerbosity", SpeechVerbosity::Brief};
inline constexpr ChoiceSetting<VoiceMeterStyle> voiceMeterStyle{u"brillhaven.voiceMeterStyle", VoiceMeterStyle::Waves};
inline constexpr TruthSetting sessionWatchVoice{u"brillhaven.sessionWatchVoice", false};

inline constexpr QStringView defaultWakePhrases =
    u"hey vessa, hey vessel, ok vessa, ok vessel, okay vessa, okay vessel, hi vessa, hi vessel";
inline constexpr TextSetting wakePhrasesRaw{u"brillhaven.wakePhrases", defaultWakePhrases, Trim::OnRead};
inline constexpr TextSetting wakePhrase{u"brillhaven.wakePhrase", u"hey vessa", Trim::OnRead};
inline constexpr TextSetting commandAliasesRaw{u"brillhaven.commandAliasesRaw"};
inline constexpr TruthSetting phraseClarifyEnabled{u"brillhaven.phraseClarifyEnabled", true};
QString sleepPhrasesRaw();
/// Each phrase once, the longest first.
QStringList wakePhrases();
/// The user's phrases and the built-in ones, each once, the longest first.
QStringList sleepPhrases();

} // namespace BrillhavenSettings
