/*
 * Puts the shared service behind two calls that choose the model themselves. The disk is asked in
 * the background, then the service warms up or transcribes with the model that was found. An error
 * ends as a line in the log and an empty result.
 */
#include "Voice/Engines/Parakeet/ParakeetSTT.h"

#include "Platform/Background.h"
#include "Platform/Log.h"
#include "Voice/Engines/Parakeet/ParakeetRuntime.h"
#include "Voice/Engines/Parakeet/ParakeetService.h"

using namespace Qt::StringLiterals;

static ParakeetModel serviceModel()
{
    return ParakeetRuntime::usableModel(ParakeetModel::Tdt06bV2);
}

void ParakeetSTT::ensureWarm()
{
    Background::run(&ParakeetService::shared(), &serviceModel,
                    [](ParakeetModel model) { ParakeetService::shared().warm(model); });
}

QCoro::Task<std::optional<QString>> ParakeetSTT::transcribe(QString path)
{
    // The service can end while the disk is read; the pointer is then null, and there is no text.
    const QPointer service(&ParakeetService::shared());
    const ParakeetModel model = co_await Background::ResultOf(&serviceModel);
    if (!service)
        co_return std::nullopt;
    const Transcription heard = co_await service->transcribe(path, model, DictationMode::Transcribe);
    if (heard)
        co_return *heard;
    log(u"[ParakeetSTT] "_s + heard.error().sentence);
    co_return std::nullopt;
}
