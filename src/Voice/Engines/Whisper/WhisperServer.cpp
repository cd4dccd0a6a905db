/*
 * Talks over HTTP to a whisper server on this machine's loopback address, and launches one if its
 * port is free. A recording is read in the background, uploaded as a multipart form and answered
 * as trimmed text; a failure gives an empty string. The object may be destroyed while a coroutine
 * waits, so each one takes the stop token of `m_life` first and touches no member after a wait
 * once that token is stopped.
 */
#include "Voice/Engines/Whisper/WhisperServer.h"

#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Network/Http.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Voice/Engines/DevLexicon.h"

#include <QNetworkProxy>
#include <QTcpServer>
#include <QUuid>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// Asked before each start: a second whisper.cpp server would silently share the port with the first.
static bool portInUse(quint16 port)
{
    QTcpServer trial;
    // Qt would otherwise apply the application's proxy to this socket, and a free port could look
    // taken.
    trial.setProxy(QNetworkProxy::NoProxy);
    // A listen that fails for another reason also counts as in use. The trial socket closes on
    // return, so the port is free again before the server is launched.
    return !trial.listen(QHostAddress::LocalHost, port);
}

static QByteArray formData(const QByteArray &boundary, const QString &path, const QByteArray &sound,
                           const QByteArray &prompt)
{
    const QByteArray opening = "--" + boundary + "\r\nContent-Disposition: form-data; name=";
    // A quote or line break in the name would end the header early, so such characters are escaped
    // and only spaces are exempted: `my "a".wav` becomes `my %22a%22.wav`.
    const QByteArray name = Paths::lastComponent(path).toUtf8().toPercentEncoding(" ");
    const QByteArray type = path.endsWith(".wav"_L1, Qt::CaseInsensitive) ? "audio/wav" : "application/octet-stream";
    QByteArray body =
        opening + "\"file\"; filename=\"" + name + "\"\r\nContent-Type: " + type + "\r\n\r\n" + sound + "\r\n";
    // The first entry spells out `std::pair` because the list's type is deduced from it. Values
    // are C strings, so the prompt must not contain a zero byte.
    for (const auto &[field, value] : {std::pair("response_format", "json"),
                                       {"language", "en"},
                                       {"temperature", "0.0"},
                                       {"prompt", prompt.constData()}})
        body += opening + '"' + field + "\"\r\n\r\n" + value + "\r\n";
    return body + "--" + boundary + "--\r\n";
}

QUrl WhisperServer::url(const QString &path) const
{
    return QUrl(u"http://127.0.0.1:%1%2"_s.arg(m_port).arg(path));
}

QCoro::Task<bool> WhisperServer::isHealthy() const
{
    const auto answer = co_await Http::send({.url = url(u"/"_s), .limit = 250ms, .limitInAll = 300ms}, m_life.token());
    // `Refused` is an error that carries an HTTP answer, as `infer` relies on too, so a server
    // that replies with an error status still counts as healthy.
    co_return answer || answer.error().kind == HttpError::Refused;
}

QCoro::Task<> WhisperServer::ensureRunning(LastingProcess::Command launch)
{
    const std::stop_token life = m_life.token();
    // Callers that come together queue here. The second goes on when the first is done, and then
    // finds its process running.
    if (!co_await m_starting.acquire())
        co_return;
    const QScopeGuard release([this, life] {
        if (!life.stop_requested())
            m_starting.release();
    });
    // A process we started may still be loading and not listen yet, so the port test alone would
    // start a second one.
    if (m_process && m_process->isRunning())
        co_return;

    // A server that answers holds the port too, so this one look is enough.
    const auto started = co_await Background::ResultOf([launch, port = m_port] {
        return portInUse(port) ? std::nullopt : std::optional(LastingProcess::start(launch));
    });
    // The optional is empty if the port was taken; otherwise it holds the pid or the reason why
    // the start failed.
    if (life.stop_requested() || !started)
        co_return;
    if (!*started) {
        log(u"[WhisperSTT] %1 start failed: %2"_s.arg(m_label, started->error().sentence));
        co_return;
    }
    m_process = std::make_unique<LastingProcess>(**started);
    log(u"[WhisperSTT] started %1 pid=%2"_s.arg(m_label).arg(**started));
}

QCoro::Task<QString> WhisperServer::infer(QString path) const
{
    const std::stop_token life = m_life.token();
    const auto [sound, prompt] = co_await Background::ResultOf(
        [path] { return std::pair(Files::read(path), DevLexicon::whisperPrompt().toUtf8()); });
    if (life.stop_requested() || !sound)
        co_return {};

    // Copied now because the object may be gone after the request, and the log lines below must
    // not read `m_label`.
    const QString tag = "[WhisperSTT] "_L1 + m_label;
    const QByteArray boundary = "BHBoundary" + QUuid::createUuid().toByteArray(QUuid::Id128).toUpper();
    const Http::Request request{.url = url(u"/inference"_s),
                                .headers = {{"Content-Type", "multipart/form-data; boundary=" + boundary}},
                                .body = formData(boundary, path, *sound, prompt),
                                .limit = 30s};
    const auto outcome = co_await Http::send(request, life);
    if (!outcome && outcome.error().kind != HttpError::Refused) {
        log(tag + " transport: "_L1 + outcome.error().sentence);
        co_return {};
    }
    // Both cases end in an answer with a status, so a refused request is logged with its status
    // and the start of its body.
    const HttpAnswer &answer = outcome ? *outcome : outcome.error().answer;
    const QString body = Text::fromUtf8(answer.body).value_or(QString());
    if (answer.status != 200) {
        log(tag + u" HTTP %1: "_s.arg(answer.status) + Text::clippedLine(body, 500));
        co_return {};
    }

    const QJsonValue reply = Json::parse(answer.body);
    if (reply["error"_L1].isString()) {
        log(tag + " error: "_L1 + reply["error"_L1].toString());
        co_return {};
    }
    // Without a string under "text" the whole body is taken instead. `{"text": " hello\n"}` gives
    // `hello`.
    co_return reply["text"_L1].toString(body).trimmed();
}
