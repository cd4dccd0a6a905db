/*
 * Offers the speech engines as cards and tells what the chosen one still lacks. The choice and the
 * Whisper model come from the dictation settings, the state of a download from the shared download
 * service. Whether Parakeet is installed is looked up in the background and kept in
 * `m_hasParakeet`, so the getters needn't wait for it.
 */
#include "App/Settings/Setup/VoiceEngineStepPage.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Platform.h"
#include "Voice/Engines/Parakeet/ParakeetRuntime.h"
#include "Voice/Engines/Whisper/ModelDownloadService.h"

using namespace Qt::StringLiterals;

using enum TranscriptionEngine;

static DictationSettings &settings()
{
    return DictationController::shared().settings();
}

// Needs the runtime and at least one model that is ready. Without the runtime, the models are not
// looked at.
static bool hasParakeet()
{
    return ParakeetRuntime::isRuntimeInstalled()
        && std::ranges::any_of(Cases::all<ParakeetModel>(), ParakeetRuntime::isModelReady);
}

VoiceEngineStepPage::VoiceEngineStepPage(AppState &app) : TypeEnginePage(app)
{
    // Repeated whenever the program becomes active, so an installation made outside it is noticed
    // on return.
    const auto look = [this] {
        Background::run(this, hasParakeet, [this](bool isThere) {
            m_hasParakeet = isThere;
            Q_EMIT changed();
        });
    };
    connect(Platform::current().applications.get(), &Applications::becameActive, this, look);
    look();
}

QList<SettingsModeItem> VoiceEngineStepPage::cards() const
{
    const auto id = Cases::rawValue<TranscriptionEngine>;
    return {
        {id(Viridu), u"Viridu 2"_s, u"English · local · one-time model and runtime download"_s, u"Default"_s},
        {id(AppleSpeech), u"System Speech"_s, detail(AppleSpeech), u"Fast"_s},
        {id(Parakeet), u"Parakeet"_s, u"On-device transcription. Requires a local Parakeet installation."_s,
         u"Offline"_s},
        {id(Whisper), Cases::label(settings().selectedModel()),
         modelLine() + u" · Type + Talk · can feel slow until warm"_s, u"Offline"_s},
    };
}

QString VoiceEngineStepPage::whisperReadyLine() const
{
    const WhisperModel model = settings().selectedModel();
    return u"%1 ready · %2"_s.arg(Cases::label(model), WhisperModels::downloadSizeLabel(model));
}

QString VoiceEngineStepPage::downloadFailure() const
{
    const DownloadState &state = ModelDownloadService::shared().state();
    const bool hasFailed = state.kind == DownloadState::Failed || state.kind == DownloadState::Rejected;
    // The service keeps its state whichever engine is chosen, so a failed download is mentioned
    // only while Whisper is selected.
    if (!hasFailed || settings().transcriptionEngine() != Whisper)
        return {};
    // The message's own full stop is cut, as the sentence adds one: "No space." gives "Download
    // failed: No space. Try the download again."
    return u"Download failed: %1. Try the download again."_s.arg(state.message.endsWith(u'.') ? state.message.chopped(1)
                                                                                              : state.message);
}

bool VoiceEngineStepPage::lacksParakeet() const
{
    // Tells of a lack only for the chosen engine, and only once a search has found nothing.
    return settings().transcriptionEngine() == Parakeet && !m_hasParakeet;
}

void VoiceEngineStepPage::chooseEngine(const QString &id)
{
    selectEngine(id);
}

#include "moc_VoiceEngineStepPage.cpp"
