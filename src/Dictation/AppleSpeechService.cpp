#include "Dictation/AppleSpeechService.h"

#include "Dictation/PermissionDoctor.h"
#include "Platform/Background.h"
#include "Platform/DelayedWork.h"
#include "Platform/Facilities/Permissions.h"
#include "Platform/Facilities/SystemSpeech.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Voice/Engines/DevLexicon.h"
#include "Voice/Engines/DictationLanguage.h"
#include "Voice/Engines/DictationMode.h"
#include "Voice/Engines/ModelReadyStatus.h"
#include "Voice/Hearing/DictationPCMWav.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Transcript = Result<QString, AppleSpeechError>;

QString AppleSpeechError::errorDescription() const
{
    switch (kind) {
    case RecognitionFailed: break;
    case NotAuthorized: return u"System Speech is not allowed"_s;
    case RecognizerUnavailable: return u"System Speech recognizer unavailable for this language"_s;
    case NoResult: return u"No speech detected"_s;
    case TranslateUnsupported: return u"System Speech can't translate."_s;
    case Timeout: return u"System Speech timed out"_s;
    case Cancelled: return u"Cancelled"_s;
    }
    return message;
}

namespace {

bool isAuthorized()
{
    return Platform::current().permissions->isGranted(Permission::SpeechRecognition);
}

bool wasNeverAsked()
{
    return Platform::current().permissions->isUndecided(Permission::SpeechRecognition);
}

/// `co_await` gives the user's answer.
struct AuthorizationRequest
{
    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<> waiting) const { PermissionDoctor::requestSpeech(waiting); }
    bool await_resume() const { return isAuthorized(); }
};

/// The wanted locale, else the system's; none if neither has a recognizer.
QCoro::Task<std::optional<QString>> recognizerLocale(QString wanted)
{
    co_return co_await Background::ResultOf([wanted]() -> std::optional<QString> {
        const SystemSpeech &speech = *Platform::current().systemSpeech;
        for (const QString &locale : {wanted, speech.defaultLocale()}) {
            if (speech.canRecognize(locale))
                return locale;
        }
        return std::nullopt;
    });
}

std::optional<std::vector<float>> readRecording(const QString &path)
{
    const auto sound = DictationPCMWav::decode(Files::read(path).value_or(QByteArray()));
    if (!sound)
        return std::nullopt;
    return DictationPCMWav::downsample(sound->samples, sound->sampleRate, SystemSpeech::sampleRate);
}

QCoro::Task<Transcript> runRecognition(QString locale, QString path, std::stop_token stop)
{
    const auto samples = co_await Background::ResultOf([path] { return readRecording(path); });
    if (stop.stop_requested())
        co_return AppleSpeechError{AppleSpeechError::Cancelled};
    if (!samples)
        co_return AppleSpeechError{AppleSpeechError::RecognitionFailed, u"The recording could not be read"_s};

    std::stop_source ending;
    const std::stop_callback cancel(stop, [&ending] { ending.request_stop(); });
    const Clock::Duration duration(std::ssize(*samples) * 1000 / SystemSpeech::sampleRate);
    DelayedWork timeOut;
    timeOut.start(*Platform::current().clock, std::max<Clock::Duration>(2 * duration + 30s, 60s),
                  [&ending] { ending.request_stop(); });

    const auto heard = co_await Background::ResultOf([&samples, locale, end = ending.get_token()] {
        const QStringList hints = DevLexicon::contextualStrings(DevLexicon::contextualStringLimit);
        return Platform::current().systemSpeech->recognize(*samples, locale, hints, end);
    });
    if (stop.stop_requested())
        co_return AppleSpeechError{AppleSpeechError::Cancelled};
    if (!heard && ending.stop_requested())
        co_return AppleSpeechError{AppleSpeechError::Timeout};
    if (!heard)
        co_return AppleSpeechError{AppleSpeechError::RecognitionFailed, heard.error().sentence};
    if (heard->trimmed().isEmpty())
        co_return AppleSpeechError{AppleSpeechError::NoResult};
    co_return heard->trimmed();
}

} // namespace

QCoro::Task<ModelReadyStatus> AppleSpeechService::ensureReady(QString language)
{
    if (wasNeverAsked()) {
        const bool isGranted = co_await AuthorizationRequest();
        co_return ModelReadyStatus{isGranted,
                                   isGranted ? u"System Speech ready"_s : u"Speech Recognition not granted"_s};
    }
    if (!isAuthorized())
        co_return ModelReadyStatus{false, u"Speech Recognition permission denied"_s};

    const QString wanted = DictationLanguage::speechLocale(language);
    const auto locale = co_await recognizerLocale(wanted);
    if (!locale)
        co_return ModelReadyStatus{false, u"System Speech unavailable"_s};
    co_return ModelReadyStatus{true, u"System Speech ready (%1)"_s.arg(locale == wanted ? wanted : u"system locale"_s)};
}

QCoro::Task<Transcript> AppleSpeechService::transcribe(QString audioPath, QString language, DictationMode mode,
                                                       std::stop_token stop)
{
    if (mode == DictationMode::Translate)
        co_return AppleSpeechError{AppleSpeechError::TranslateUnsupported};
    if (wasNeverAsked())
        co_await AuthorizationRequest();
    if (!isAuthorized())
        co_return AppleSpeechError{AppleSpeechError::NotAuthorized};

    const auto locale = co_await recognizerLocale(DictationLanguage::speechLocale(language));
    if (stop.stop_requested())
        co_return AppleSpeechError{AppleSpeechError::Cancelled};
    if (!locale)
        co_return AppleSpeechError{AppleSpeechError::RecognizerUnavailable};
    co_return co_await runRecognition(*locale, audioPath, stop);
}
