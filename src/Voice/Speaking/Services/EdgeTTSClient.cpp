/*
 * Has a read-aloud service speak a text over a websocket, and passes the decoded sound to a sink
 * piece by piece. The requests carry the server's time, which is reckoned from our clock and a
 * shared offset. `warm` learns this offset ahead of the first text, and `synthesize` learns it
 * anew when it is refused.
 */
#include "Voice/Speaking/Services/EdgeTTSClient.h"

#include "Platform/Facilities/Mp3Decoder.h"
#include "Platform/Platform.h"
#include "Platform/StopScope.h"
#include "Settings/ProviderAddresses.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Speaking/Services/ReadAloudProtocol.h"
#include "Voice/Speaking/Services/SpeechSocket.h"
#include "Voice/Speaking/SpeechVoices.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct ReadAloudServer
{
    qint64 secondsAhead = 0; ///< how far the server's clock is ahead of ours; it refuses a token of another time
    std::optional<Clock::Duration> warmedAt;
    // Gives the token for the request that `warm` starts and doesn't wait for.
    StopScope life;
};

ReadAloudServer &server()
{
    return Platform::current().shared<ReadAloudServer>();
}

QDateTime serverTime()
{
    return Platform::current().clock->now().addSecs(server().secondsAhead);
}

/// Asks by HTTP, since Qt's websocket hides the headers of a refusal.
QCoro::Task<> learnServerTime(std::stop_token stop)
{
    // The headers are all that is needed, hence `Head`.
    const Http::Request request{.url = ReadAloudProtocol::voiceListAddress(ProviderAddresses::current().readAloud),
                                .method = Http::Head,
                                .headers = ReadAloudProtocol::headers(),
                                .limit = 2s,
                                .limitInAll = 2s};
    const auto answer = co_await Http::send(request, stop);
    if (stop.stop_requested())
        co_return;
    // An answer that reports an error can have a date as well, and serves just as well.
    const QByteArray date = (answer ? *answer : answer.error().answer).headers.value("date");
    // Qt's format expects the zone as a number, whereas HTTP dates end in "GMT".
    const QDateTime told =
        QDateTime::fromString(QString::fromLatin1(date).replace(u"GMT"_s, u"+0000"_s), Qt::RFC2822Date);
    // Without a readable date the former offset stays. If the server says 12:00:30 at our
    // 12:00:00, it becomes 30.
    if (told.isValid())
        server().secondsAhead = Platform::current().clock->now().secsTo(told);
}

// Follows the socket's messages: once it has opened, the configuration is sent and then the text;
// sound goes to the sink until a text message ends the turn. No value means success.
Synthesis readAloud(QString text, QString voiceId, SoundSink sink, std::stop_token stop)
{
    using Message = SpeechSocket::Message;
    SpeechSocket socket(ReadAloudProtocol::synthesisAddress(ProviderAddresses::current().readAloud, serverTime()),
                        ReadAloudProtocol::headers(), ReadAloudProtocol::origin.toString(), stop);
    // One decoder serves all messages, since a frame of MP3 can draw on data from those before it.
    Mp3Decoder decoder;
    for (;;) {
        const Message message = co_await socket.next();
        switch (message.kind) {
        case Message::Opened:
            socket.send(ReadAloudProtocol::configMessage(serverTime()));
            socket.send(ReadAloudProtocol::ssmlMessage(text, voiceId, serverTime()));
            break;
        case Message::Text:
            if (ReadAloudProtocol::endsTurn(message.data))
                co_return std::nullopt;
            break;
        case Message::Binary: {
            const auto sound = ReadAloudProtocol::soundOf(message.data);
            const auto pcm = sound ? decoder.decode(*sound) : std::nullopt;
            if (!pcm)
                co_return SynthesisError::BrokenSound;
            sink(*pcm);
            break;
        }
        // Only a 403 becomes `Refused`, the one error after which `synthesize` tries again.
        case Message::Ended: co_return message.refusal == 403 ? SynthesisError::Refused : SynthesisError::Unreachable;
        }
    }
}

} // namespace

void EdgeTTSClient::warm()
{
    const Clock::Duration now = Platform::current().clock->elapsed();
    const bool isWarm = server().warmedAt && now - *server().warmedAt < 1min;
    if (isWarm || !BrillhavenSettings::spokenRepliesEnabled() || SpeechVoices::chosen().engine != SpeechVoice::Edge)
        return;
    // Noted before the answer is there, so that a failed attempt also counts and calls within the
    // next minute send nothing.
    server().warmedAt = now;
    learnServerTime(server().life.token());
}

Synthesis EdgeTTSClient::synthesize(QString text, QString voiceId, SoundSink sink, std::stop_token stop)
{
    auto error = co_await readAloud(text, voiceId, sink, stop);
    // A refusal may come from a wrong offset. The second attempt builds its address and messages
    // from the corrected time; if that is refused too, the error stands.
    if (error == SynthesisError::Refused) {
        co_await learnServerTime(stop);
        if (!stop.stop_requested())
            error = co_await readAloud(text, voiceId, sink, stop);
    }
    // A stop outweighs any other outcome, even success.
    co_return stop.stop_requested() ? SynthesisError::Cancelled : error;
}
