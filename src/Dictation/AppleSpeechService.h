#pragma once

#include "Platform/Result.h"

#include <QCoroTask>
#include <QString>

#include <stop_token>

enum class DictationMode;
struct ModelReadyStatus;

struct AppleSpeechError
{
    enum Kind {
        RecognitionFailed,
        NotAuthorized,
        RecognizerUnavailable,
        NoResult,
        TranslateUnsupported,
        Timeout,
        Cancelled
    };
    Kind kind;
    QString message = {}; ///< of `RecognitionFailed`

    QString errorDescription() const;
};

/// The engine that transcribes with the system's own recognizer. Main thread only.
namespace AppleSpeechService {

[[nodiscard]] QCoro::Task<ModelReadyStatus> ensureReady(QString language);
[[nodiscard]] QCoro::Task<Result<QString, AppleSpeechError>> transcribe(QString audioPath, QString language,
                                                                        DictationMode mode, std::stop_token stop);

} // namespace AppleSpeechService
