/*
 * Sends a recorded file to OpenAI's transcription endpoint and gives back the text or a
 * `SpeechError`. `transcribe` tries several models in turn; for each, `post` reads the file, has
 * `upload` build the request and lets `failure` turn an HTTP error into a sentence for the user. A
 * text, a stop or a timeout ends the search, while other errors pass on to the next model.
 */
#include "Voice/Hearing/OpenAICloudSTT.h"

#include "Platform/Background.h"
#include "Platform/Log.h"
#include "Platform/Network/Http.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Platform/Text.h"
#include "Settings/ProviderAddresses.h"
#include "Voice/Credentials/APIKeyStore.h"

#include <QFileInfo>
#include <QJsonDocument>
#include <QJsonObject>
#include <QUuid>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// Goes by the extension alone, in upper or lower case: `a.MP3` gives audio/mpeg. An unlisted or
// missing extension counts as WAV.
static QByteArray contentType(const QString &path)
{
    static const QMap<QString, QByteArray> types{{u"mp3"_s, "audio/mpeg"},
                                                 {u"m4a"_s, "audio/mp4"},
                                                 {u"mp4"_s, "audio/mp4"},
                                                 {u"webm"_s, "audio/webm"},
                                                 {u"ogg"_s, "audio/ogg"}};
    return types.value(QFileInfo(path).suffix().toLower(), "audio/wav");
}

static Http::Request upload(const QString &path, const QByteArray &sound, const QString &key, const QString &model)
{
    // A new UUID for each request, so that the boundary will not turn up within the sound and end
    // that part early.
    const QByteArray boundary = "Boundary-" + QUuid::createUuid().toByteArray(QUuid::WithoutBraces).toUpper();
    // A quote or line break would end the header's field early: `a"b.wav` is sent as `a%22b.wav`.
    QByteArray name = QFileInfo(path).fileName().toUtf8().replace('"', "%22").replace('\r', "%0D").replace('\n', "%0A");
    if (name.isEmpty())
        name = "hold.wav";

    const QByteArray part = "--" + boundary + "\r\nContent-Disposition: form-data; name=";
    QByteArray body = part + "\"file\"; filename=\"" + name + "\"\r\nContent-Type: " + contentType(path) + "\r\n\r\n";
    body += sound;
    // The line break before a boundary belongs to the delimiter, not to the sound before it. The
    // empty line ends the part's headers.
    body += "\r\n" + part + "\"model\"\r\n\r\n" + model.toUtf8() + "\r\n";
    body += part + "\"response_format\"\r\n\r\njson\r\n";
    body += "--" + boundary + "--\r\n";
    return {.url = QUrl(ProviderAddresses::current().openAI + "/audio/transcriptions"_L1),
            .headers = {{"Authorization", "Bearer " + key.toUtf8()},
                        {"Content-Type", "multipart/form-data; boundary=" + boundary}},
            .body = body,
            .limit = 45s};
}

// The kind steers `transcribe`: a timeout ends its search, and a missing model gives way to a
// later error.
static SpeechError failure(const HttpError &error)
{
    if (error.kind == HttpError::TimedOut)
        return {SpeechError::Timeout, error.sentence};
    if (error.answer.status == 401)
        return SpeechError::failed(u"OpenAI refused the key — check it in Settings → Brain"_s);
    if (error.answer.status == 404)
        return {SpeechError::ModelMissing, u"Your OpenAI account has no model for speech"_s};
    if (error.answer.status == 429)
        return SpeechError::failed(u"OpenAI takes no more for now, or your account's credit is used up"_s);
    return SpeechError::failed(error.sentence);
}

static QCoro::Task<Transcription> post(QString path, QString key, QString model, std::stop_token stop)
{
    const auto sound = co_await Background::ResultOf([path] { return Files::read(path).value_or(QByteArray()); });
    // Tested before the empty sound, so a stop during the read is reported as cancelled, not as an
    // unreadable file.
    if (stop.stop_requested())
        co_return SpeechError::cancelled();
    if (sound.isEmpty()) {
        log(u"[CloudSTT] empty audio file");
        co_return SpeechError::failed(u"The recording could not be read"_s);
    }

    const Clock::Duration start = Platform::current().clock->elapsed();
    const auto answer = co_await Http::send(upload(path, sound, key, model), stop);
    if (stop.stop_requested())
        co_return SpeechError::cancelled();
    const QString tag = u"[CloudSTT] "_s + model;
    if (!answer && answer.error().kind == HttpError::Refused) {
        HttpAnswer refusal = answer.error().answer;
        refusal.body.replace(key.toUtf8(), "…"); // a server may quote the key that it refuses
        // The key is replaced before this cut, since a cut through the key would leave a piece
        // that no longer matches.
        const QString beginning = Text::fromUtf8(refusal.body.left(200)).value_or(QString()).simplified();
        log(u"%1 HTTP %2: %3"_s.arg(tag, QString::number(refusal.status), beginning));
        co_return failure(answer.error());
    }
    if (!answer) {
        log(u"%1 error: %2"_s.arg(tag, answer.error().sentence));
        co_return failure(answer.error());
    }

    const QString ok = u"%1 ok %2ms"_s.arg(tag).arg((Platform::current().clock->elapsed() - start).count());
    // A body that is not JSON gives an empty object here, and so an empty text.
    const QString text = QJsonDocument::fromJson(answer->body).object().value("text"_L1).toString().trimmed();
    if (!text.isEmpty()) {
        log(ok);
        co_return text;
    }
    const QString plain = Text::fromUtf8(answer->body).value_or(QString()).trimmed();
    // Other plain text counts as the transcript itself. A brace means JSON without words, such as
    // `{"text":""}`, which must not pass for speech.
    if (plain.isEmpty() || plain.startsWith(u'{'))
        co_return SpeechError{SpeechError::EmptyOutput, u"OpenAI heard no words"_s};
    log(ok + " (plain)"_L1);
    co_return plain;
}

QCoro::Task<Transcription> OpenAICloudSTT::transcribe(QString path, std::stop_token stop)
{
    const QString key = APIKeyStore::openAIAPIKey().value_or(QString());
    if (key.isEmpty()) {
        log(u"[CloudSTT] no Platform API key");
        co_return SpeechError::failed(u"Add a Platform OpenAI key for gpt-4o-transcribe"_s);
    }
    static const QStringList models{u"gpt-4o-transcribe"_s, u"whisper-1"_s, u"gpt-transcribe"_s};
    std::optional<SpeechError> failure;
    for (const QString &model : models) {
        // OpenAI ends the first two models in February 2027. Until then the last one is asked only if they fail, not
        // after silence.
        if (failure && failure->kind == SpeechError::EmptyOutput && model == models.last())
            break;
        const Transcription heard = co_await post(path, key, model, stop);
        if (heard || stop.stop_requested() || heard.error().kind == SpeechError::Timeout)
            co_return heard;
        // The first failure is kept unless it was a missing model. After 404 and then 429 the user
        // reads about the credit; after 429 and then 404 as well.
        if (!failure || failure->kind == SpeechError::ModelMissing)
            failure = heard.error();
    }
    // Has a value here: the first pass either returns or sets it.
    co_return *failure;
}
