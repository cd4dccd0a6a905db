#pragma once

#include "Dictation/Models/EngineChoice.h"
#include "Dictation/Models/OverlayPosition.h"
#include "Dictation/Models/SpeedPreset.h"
#include "Platform/Published.h"
#include "Voice/Engines/DictationMode.h"

class PreferenceStore;

/// What the user has chosen for press-to-type. Read once; each write is stored at once.
class DictationSettings : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, enabled, setEnabled, true)
    PUBLISHED(DictationMode, mode, setMode, DictationMode::Transcribe)
    PUBLISHED(TranscriptionEngine, transcriptionEngine, setTranscriptionEngine, TranscriptionEngine::Viridu)
    PUBLISHED(SpeedPreset, speedPreset, setSpeedPreset, SpeedPreset::Balanced)
    PUBLISHED(WhisperModel, selectedModel, setSelectedModel, WhisperModel::Small)
    PUBLISHED(ParakeetModel, selectedParakeetModel, setSelectedParakeetModel, ParakeetModel::Tdt06bV2)
    PUBLISHED(bool, autoPaste, setAutoPaste, true)
    PUBLISHED(bool, confirmTalkBeforeSend, setConfirmTalkBeforeSend, true)
    PUBLISHED(bool, playSounds, setPlaySounds, false)
    PUBLISHED(bool, showLiveOverlay, setShowLiveOverlay, true)
    PUBLISHED(bool, livePartials, setLivePartials, true)
    PUBLISHED(QString, language, setLanguage, QStringLiteral("en"))
    PUBLISHED(bool, voiceIsolation, setVoiceIsolation, false)
    PUBLISHED(bool, stripLightFillers, setStripLightFillers, true)
    PUBLISHED(bool, cleanupEnabled, setCleanupEnabled, true)
    PUBLISHED(bool, softSkipTalkConfirm, setSoftSkipTalkConfirm, false)
    PUBLISHED(bool, warmModelOnLaunch, setWarmModelOnLaunch, true)
    PUBLISHED(OverlayPosition, overlayPosition, setOverlayPosition, OverlayPosition::Top)

public:
    /// Older versions kept some of the keys in `standard`.
    DictationSettings(PreferenceStore &store, const PreferenceStore &standard);

    EngineChoice engineChoice() const;
    /// Grows whenever another Whisper model is selected.
    quint64 modelSelectionGeneration() const { return m_modelSelectionGeneration; }

    /// Unlike the signals of the members, not sent for an equal value.
    Q_SIGNAL void engineSwitched();
    Q_SIGNAL void parakeetModelSwitched();

private:
    enum class Lookup;

    void loadPersistedSettings();
    void loadEngine();
    void loadConfirmation();
    void loadLanguage();
    void followEngineAndModels();

    template<typename T>
    std::optional<T> find(QStringView name, Lookup lookup) const;
    template<typename T>
    void write(QStringView name, const T &value);
    template<typename T>
    void keep(QStringView name, Lookup lookup, T &member, void (DictationSettings::*changed)());

    PreferenceStore &m_store;
    const PreferenceStore &m_standard;
    EngineChoice m_previous{};
    quint64 m_modelSelectionGeneration = 0;
};
