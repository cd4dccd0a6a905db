#include "Voice/Speaking/SpeechClip.h"

#include "Platform/Background.h"
#include "Platform/Facilities/Speaker.h"
#include "Platform/Facilities/SystemVoice.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Voice/Speaking/Services/EdgeTTSClient.h"
#include "Voice/Speaking/Services/OpenAITTSClient.h"

#include <QCache>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// A service that is silent for so long has stalled.
constexpr auto patience = 4s;
/// Longer than any clause takes to say.
constexpr qsizetype largestClip = 120 * Speaker::bytesPerSecond;

struct SynthesisCache : QCache<QString, QByteArray>
{
    SynthesisCache() : QCache(60 * Speaker::bytesPerSecond) {}
};

Synthesis withSystemVoice(QString text, QString name, SoundSink sink, std::stop_token stop)
{
    const auto gender = name == SpeechVoice::male ? SystemVoice::Gender::Male : SystemVoice::Gender::Female;
    const QByteArray pcm =
        co_await Background::ResultOf([voice = Platform::current().systemVoice.get(), text, gender, stop] {
            return stop.stop_requested() ? QByteArray() : voice->synthesize(text, gender);
        });
    if (stop.stop_requested())
        co_return SynthesisError::Cancelled;
    sink(pcm);
    co_return std::nullopt;
}

} // namespace

SpeechClip::SpeechClip(SpeechVoice voice, QString text) : voice(std::move(voice)), text(std::move(text))
{
    if (const QByteArray *known = Platform::current().shared<SynthesisCache>().object(cacheKey())) {
        m_pcm = *known;
        m_isComplete = m_isFromMemory = true;
        return;
    }
    m_lastProgress = Platform::current().clock->elapsed();
    if (this->voice.engine != SpeechVoice::System)
        watch();
    synthesize(m_synthesis.token());
}

QString SpeechClip::cacheKey() const
{
    return Cases::rawValue(voice.engine) + u'\n' + voice.name + u'\n' + text;
}

QCoro::Task<> SpeechClip::synthesize(std::stop_token stop)
{
    const auto source = voice.engine == SpeechVoice::Edge ? EdgeTTSClient::synthesize
        : voice.engine == SpeechVoice::OpenAI             ? OpenAITTSClient::synthesize
                                                          : withSystemVoice;
    const auto error = co_await source(text, voice.name, [this](const QByteArray &pcm) { add(pcm); }, stop);
    if (stop.stop_requested())
        co_return;
    m_pcm += m_pauses.end();
    if (error || m_pcm.size() < 2)
        co_return fail(error.value_or(SynthesisError::BrokenSound));
    m_watch.cancel();
    m_isComplete = true;
    Platform::current().shared<SynthesisCache>().insert(cacheKey(), new QByteArray(m_pcm), m_pcm.size());
    Q_EMIT changed();
}

void SpeechClip::add(const QByteArray &pcm)
{
    if (pcm.isEmpty())
        return;
    if (m_pcm.size() + pcm.size() > largestClip)
        return fail(SynthesisError::BrokenSound);
    m_pcm += m_pauses.feed(pcm);
    m_lastProgress = Platform::current().clock->elapsed();
    Q_EMIT changed();
}

void SpeechClip::watch()
{
    Clock &clock = *Platform::current().clock;
    if (const auto left = m_lastProgress + patience - clock.elapsed(); left > 0ms)
        m_watch.start(clock, left, [this] { watch(); });
    else
        fail(SynthesisError::Stalled);
}

void SpeechClip::fail(SynthesisError error)
{
    log(u"[TTS] %1: %2"_s.arg(Cases::label(voice.engine), Cases::rawValue(error)));
    m_error = error;
    m_watch.cancel();
    m_synthesis.stop();
    Q_EMIT changed();
}

#include "moc_SpeechClip.cpp"
