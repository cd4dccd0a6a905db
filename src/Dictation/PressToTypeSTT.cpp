/*
 * Runs a recording through Whisper with the stored model and language, then cleans the text and
 * applies the dictionary. The settings are read anew at each call, so a change takes effect with
 * the next one. A step that fails, or a text that ends up empty, gives none.
 */
#include "Dictation/PressToTypeSTT.h"

#include "Dictation/Text/DictionaryStore.h"
#include "Dictation/Text/TranscriptFormatter.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/BrillhavenSettings.h"
#include "Voice/Engines/DictationLanguage.h"
#include "Voice/Engines/Whisper/ModelDownloadService.h"
#include "Voice/Engines/Whisper/WhisperSTT.h"
#include "Voice/Engines/Whisper/WhisperService.h"

#include <QFile>
#include <QPointer>

using namespace Qt::StringLiterals;

static std::optional<QString> setting(QStringView key)
{
    // The live store wins; the standard preferences serve only for a key that it lacks.
    const auto stored = BrillhavenSettings::liveStore().text(key);
    return stored ? stored : Platform::current().preferences->standard().text(key);
}

WhisperModel PressToTypeSTT::preferredModel()
{
    const auto oldest = Platform::current().preferences->standard().text(u"modelID");
    // The key "modelID" counts only if setting() finds nothing. A stored value that names no model
    // does not fall back to it, but gives Small.
    const QString id = setting(u"bh.dictation.modelID").value_or(oldest.value_or(QString()));
    return Cases::fromRawValue<WhisperModel>(id).value_or(WhisperModel::Small);
}

bool PressToTypeSTT::isAvailable()
{
    const QString name = WhisperModels::fileName(preferredModel());
    // Either the model's file or a command line program is enough.
    return QFile::exists(ModelDownloadService::legacyModelsDirectory() + u'/' + name)
        || !WhisperSTT::whisperCLI().isEmpty();
}

void PressToTypeSTT::warm()
{
    (void)WhisperService::ensureReady(preferredModel());
}

QCoro::Task<std::optional<QString>> PressToTypeSTT::transcribe(QString path)
{
    // The dictionary may go away while this coroutine is suspended, so it is held weakly and
    // checked after each wait.
    const QPointer dictionary(&DictionaryStore::shared());
    // Model and language are settled before the first wait, so that the check and the
    // transcription use the same model even if the settings change meanwhile.
    const WhisperModel model = preferredModel();
    const QString language = DictationLanguage::whisperCode(setting(u"bh.dictation.language").value_or(u"en"_s));

    const ModelReadyStatus readiness = co_await WhisperService::ensureReady(model);
    if (!readiness.isReady)
        log(u"[PressToTypeSTT] model not ready: "_s + readiness.status);
    if (!readiness.isReady || !dictionary)
        co_return std::nullopt;

    const Transcription heard = co_await WhisperService::transcribe(path, model, DictationMode::Transcribe, language);
    if (!heard)
        log(u"[PressToTypeSTT] "_s + heard.error().sentence);
    if (!heard || !dictionary)
        co_return std::nullopt;

    // Trimming comes last, so a text that the cleaning has reduced to blanks counts as empty.
    const QString text = dictionary->apply(TranscriptFormatter::restripCoreFillers(*heard)).trimmed();
    log(u"[PressToTypeSTT] ok model=%1 lang=%2 chars=%3"_s.arg(Cases::rawValue(model), language,
                                                               QString::number(Text::count(text))));
    co_return text.isEmpty() ? std::nullopt : std::optional(text);
}
