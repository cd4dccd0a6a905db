#include "Dictation/DictationSettings.h"

#include "Platform/Facilities/Preferences.h"
#include "Settings/VoiceSettings.h"

using namespace Qt::StringLiterals;
using BrillhavenSettings::STTEngine;
using BrillhavenSettings::sttEngine;

/// Where a value is looked for when the store has none under its key. "Bare" is the key without its prefix.
enum class DictationSettings::Lookup { Own, Standard, Bare, StandardThenBare, Everywhere };

static QString keyOf(QStringView name)
{
    return u"bh.dictation."_s.append(name);
}

static STTEngine talkEngine(TranscriptionEngine engine)
{
    if (engine == TranscriptionEngine::AppleSpeech)
        return STTEngine::Apple;
    return Cases::fromRawValue<STTEngine>(Cases::rawValue(engine)).value_or(STTEngine::Viridu);
}

/// The first place that holds anything decides, even if what it holds is of no use.
template<typename T>
std::optional<T> DictationSettings::find(QStringView name, Lookup lookup) const
{
    using enum Lookup;
    QList<std::pair<const PreferenceStore *, QString>> places{{&m_store, keyOf(name)}};
    if (lookup != Own && lookup != Bare)
        places.append({&m_standard, keyOf(name)});
    if (lookup != Own && lookup != Standard)
        places.append({&m_store, name.toString()});
    if (lookup == Everywhere)
        places.append({&m_standard, name.toString()});

    for (const auto &[store, key] : std::as_const(places)) {
        if (!store->value(key))
            continue;
        if constexpr (std::is_enum_v<T>)
            return Cases::fromRawValue<T>(store->text(key).value_or(QString()));
        else if constexpr (std::is_same_v<T, bool>)
            return store->truth(key).value_or(false);
        else
            return store->text(key);
    }
    return std::nullopt;
}

template<typename T>
void DictationSettings::write(QStringView name, const T &value)
{
    if constexpr (std::is_enum_v<T>)
        m_store.set(keyOf(name), Cases::rawValue(value));
    else
        m_store.set(keyOf(name), value);
}

template<typename T>
void DictationSettings::keep(QStringView name, Lookup lookup, T &member, void (DictationSettings::*changed)())
{
    member = find<T>(name, lookup).value_or(member);
    connect(this, changed, this, [this, name, &member] { write(name, member); });
}

DictationSettings::DictationSettings(PreferenceStore &store, const PreferenceStore &standard)
    : m_store(store), m_standard(standard)
{
    loadPersistedSettings();
    followEngineAndModels();
}

EngineChoice DictationSettings::engineChoice() const
{
    return {m_transcriptionEngine, m_selectedModel, m_selectedParakeetModel, m_language};
}

void DictationSettings::loadPersistedSettings()
{
    using enum Lookup;
    using Self = DictationSettings;
    keep(u"mode", Everywhere, m_mode, &Self::modeChanged);
    loadEngine();
    keep(u"speedPreset", StandardThenBare, m_speedPreset, &Self::speedPresetChanged);
    keep(u"modelID", StandardThenBare, m_selectedModel, &Self::selectedModelChanged);
    keep(u"parakeetModelID", StandardThenBare, m_selectedParakeetModel, &Self::parakeetModelSwitched);
    keep(u"autoPaste", StandardThenBare, m_autoPaste, &Self::autoPasteChanged);
    if (!find<bool>(u"autoPaste", StandardThenBare))
        write(u"autoPaste", true);
    loadConfirmation();
    keep(u"playSounds", Standard, m_playSounds, &Self::playSoundsChanged);
    keep(u"showLiveOverlay", StandardThenBare, m_showLiveOverlay, &Self::showLiveOverlayChanged);
    keep(u"livePartials", StandardThenBare, m_livePartials, &Self::livePartialsChanged);
    loadLanguage();
    keep(u"voiceIsolation", Own, m_voiceIsolation, &Self::voiceIsolationChanged);
    keep(u"stripLightFillers", Own, m_stripLightFillers, &Self::stripLightFillersChanged);
    keep(u"cleanupEnabled", Own, m_cleanupEnabled, &Self::cleanupEnabledChanged);
    keep(u"softSkipTalkConfirm", Own, m_softSkipTalkConfirm, &Self::softSkipTalkConfirmChanged);
    keep(u"warmModelOnLaunch", Own, m_warmModelOnLaunch, &Self::warmModelOnLaunchChanged);
    keep(u"overlayPosition", Bare, m_overlayPosition, &Self::overlayPositionChanged);
    keep(u"enabled", Own, m_enabled, &Self::enabledChanged);
}

void DictationSettings::loadEngine()
{
    using enum TranscriptionEngine;
    keep(u"transcriptionEngine", Lookup::StandardThenBare, m_transcriptionEngine, &DictationSettings::engineSwitched);

    const auto isFirstTime = [this](QStringView migration) {
        if (find<bool>(migration, Lookup::Own).value_or(false))
            return false;
        write(migration, true);
        return true;
    };
    if (isFirstTime(u"preferAccuracyV1") && m_transcriptionEngine == Parakeet)
        m_transcriptionEngine = AppleSpeech;
    if (isFirstTime(u"preferWhisperAccuracyV2")) {
        if (m_transcriptionEngine == AppleSpeech) {
            m_transcriptionEngine = Whisper;
            write(u"transcriptionEngine", Whisper);
        }
        if (sttEngine() == STTEngine::Apple)
            sttEngine.set(STTEngine::Whisper);
    }
    BrillhavenSettings::applyRivuderoParakeetDefaultIfNeeded();
}

void DictationSettings::loadConfirmation()
{
    constexpr QStringView name = u"confirmTalkBeforeSend";
    if (!find<bool>(name, Lookup::Standard))
        write(name, find<bool>(u"confirmBeforePaste", Lookup::Own).value_or(true));
    keep(name, Lookup::Standard, m_confirmTalkBeforeSend, &DictationSettings::confirmTalkBeforeSendChanged);
}

void DictationSettings::loadLanguage()
{
    constexpr QStringView name = u"language";
    keep(name, Lookup::Standard, m_language, &DictationSettings::languageChanged);
    if (find<QString>(name, Lookup::Standard).value_or(QString()).isEmpty())
        m_language = m_standard.text(keyOf(name)).value_or(QString());
    if (m_language.isEmpty() || m_language == "auto"_L1)
        setLanguage(u"en"_s);
}

void DictationSettings::followEngineAndModels()
{
    m_previous = engineChoice();
    connect(this, &DictationSettings::transcriptionEngineChanged, this, [this] {
        if (std::exchange(m_previous.engine, m_transcriptionEngine) == m_transcriptionEngine)
            return;
        sttEngine.set(talkEngine(m_transcriptionEngine));
        Q_EMIT engineSwitched();
    });
    connect(this, &DictationSettings::selectedParakeetModelChanged, this, [this] {
        if (std::exchange(m_previous.parakeetModel, m_selectedParakeetModel) != m_selectedParakeetModel)
            Q_EMIT parakeetModelSwitched();
    });
    connect(this, &DictationSettings::selectedModelChanged, this, [this] {
        if (std::exchange(m_previous.whisperModel, m_selectedModel) != m_selectedModel)
            ++m_modelSelectionGeneration;
    });
    connect(this, &DictationSettings::speedPresetChanged, this, [this] {
        const bool isFastEnglish = m_speedPreset == SpeedPreset::FastEnglish;
        setSelectedModel(isFastEnglish ? WhisperModel::DistillSmallEn : WhisperModel::Small);
        if (isFastEnglish)
            setLanguage(u"en"_s);
    });
}

#include "moc_DictationSettings.cpp"
