#include "App/Talk/Sessions/HeldTalkSession.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/Services/EngineReadiness.h"
#include "Dictation/Services/SpeechEngines.h"
#include "Dictation/Talk/TalkTranscriber.h"
#include "Platform/Network/Http.h"
#include "Settings/ProviderAddresses.h"
#include "Voice/Brains/ChatCompletionsClient.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Platform/Pending.h"
#include "Voice/Speaking/Lips/LiveLipSyncBridge.h"
#include "Voice/Speaking/Services/EdgeTTSClient.h"
#include "Voice/Speaking/StreamingTTS.h"
#include "Voice/SpeechSanitizer.h"

#include <QFile>
#include <QThreadPool>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static TranscriptionEngine engine()
{
    return DictationController::shared().settings().transcriptionEngine();
}

/// Or its microphone would hear the reply.
static QCoro::Task<> waitForDictation(std::stop_token stop)
{
    const DictationController &dictation = DictationController::shared();
    while (!stop.stop_requested() && dictation.phase() == DictationPhase::Recording) {
        const Pending<bool> change;
        const QObject listener;
        QObject::connect(&dictation, &DictationController::phaseChanged, &listener, [change] { change.fulfil(true); });
        co_await change.wait(stop);
    }
}

static void warmOpenAITTSConnection()
{
    if (const auto key = APIKeyStore::openAIAPIKey()) {
        std::ignore = Http::send({.url = QUrl(ProviderAddresses::current().openAI + "/models"_L1),
                                  .headers = {{"Authorization", "Bearer " + key->toUtf8()}},
                                  .limit = 2s},
                                 {});
    }
}

QString HeldTalkSession::engineName()
{
    return Cases::rawValue(engine());
}

void HeldTalkSession::warmTalkSTT()
{
    const DictationController &dictation = DictationController::shared();
    if (engine() == TranscriptionEngine::Whisper)
        dictation.readiness().warmWhisper();
    else
        dictation.engines()->warm(dictation.settings().engineChoice());
}

void HeldTalkSession::warmConnections()
{
    ChatCompletionsClient::warmConnection();
    EdgeTTSClient::warm();
    warmOpenAITTSConnection();
}

HeldTalkSession::Reply HeldTalkSession::Reply::of(const QString &reply)
{
    const QString display = SpeechSanitizer::sanitizeForChat(reply).trimmed();
    const QString spoken = SpeechSanitizer::sanitizeForSpeech(reply);
    return {display.isEmpty() ? spoken : display,
            spoken.isEmpty() ? SpeechSanitizer::sanitizeForSpeech(display) : spoken};
}

void HeldTalkSession::deleteRecording(const QString &wavPath)
{
    if (!wavPath.isEmpty())
        QThreadPool::globalInstance()->start([wavPath] { QFile::remove(wavPath); });
}

QCoro::Task<QString> HeldTalkSession::transcribe(QString wavPath, std::stop_token stop)
{
    const bool hasWorker = engine() == TranscriptionEngine::Viridu || engine() == TranscriptionEngine::Parakeet;
    onStatusMessage(hasWorker ? u"Transcribing…"_s : u"Whisper…"_s);
    // The program may end before the wait does.
    const std::stop_callback dropped(stop, [&wavPath] { deleteRecording(wavPath); });
    const auto text = co_await DictationController::shared().talk().transcribeTalkWAV(wavPath, stop);
    deleteRecording(wavPath);
    co_return text.value_or(QString());
}

QCoro::Task<std::optional<QString>> HeldTalkSession::speakAloud(QString text, std::stop_token stop)
{
    const std::stop_token speech = m_speech.renew();
    const std::stop_callback endWithTurn(stop, [this] { silence(); });
    co_await waitForDictation(speech);
    if (speech.stop_requested())
        co_return std::nullopt;
    LiveLipSyncBridge::shared().beginSpeech(text);
    const StreamingTTS::Request request{.text = text, .onLevel = onAudioLevel, .onStatus = onStatusMessage};
    const auto failure = co_await StreamingTTS::speak(request, speech);
    if (!stop.stop_requested())
        onAudioLevel(0);
    co_return failure;
}
