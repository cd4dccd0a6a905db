#include "Platform/Linux/SystemClock.h"
#include "Platform/StopScope.h"
#include "Voice/Speaking/StreamingTTS.h"

#include "SpeechServer.h"
#include "TestSoundServer.h"

#include <QElapsedTimer>
#include <QEventLoop>
#include <QTimer>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

void pass(std::chrono::milliseconds time)
{
    QEventLoop loop;
    QTimer::singleShot(time, &loop, &QEventLoop::quit);
    loop.exec();
}

/// Speech through a real sound server, and an ear at its speaker. Times are in milliseconds since the request.
class Listening
{
public:
    struct Heard
    {
        double firstSound = -1, lastSound = 0, firstLevel = -1, cancel = 0;
        qint64 firstSample = 0, lastSample = 0;
        double length() const { return double(lastSample - firstSample) * 1000 / Speaker::sampleRate; }
    };

    ~Listening()
    {
        m_ear.kill();
        m_ear.waitForFinished();
    }

    bool start()
    {
        if (!qEnvironmentVariableIsSet("SHIELDED") || !m_server.start(TestSoundServer::Pieces::Usual))
            return false;
        m_server.installIn(m_platform);
        m_server.prepare(m_ear);
        QObject::connect(&m_ear, &QProcess::readyReadStandardOutput, [this] { listen(); });
        m_ear.startCommand(u"parec -d speaker.monitor --format=s16le --rate=24000 --channels=1 --latency-msec=10"_s);
        return m_ear.waitForReadyRead();
    }

    Heard say(int sentences, std::optional<std::chrono::milliseconds> cancelAfter = {})
    {
        QString text;
        while (sentences-- > 0)
            text += u"Sentence number %1 is new. "_s.arg(++m_sentences);
        m_heard = {};
        m_time.start();
        StopScope turn;
        const auto level = [this](float level) {
            if (level > 0.1 && m_heard.firstLevel < 0)
                m_heard.firstLevel = now();
        };
        auto speech = StreamingTTS::speak({.text = text, .onLevel = level}, turn.token());
        if (cancelAfter) {
            pass(*cancelAfter);
            m_heard.cancel = now();
            turn.stop();
        }
        QCoro::waitFor(std::move(speech));
        pass(300ms);
        return m_heard;
    }

private:
    double now() const { return double(m_time.nsecsElapsed()) / 1e6; }

    void listen()
    {
        const QByteArray pcm = m_ear.read(m_ear.bytesAvailable() & ~1);
        for (const qint16 sample : std::span(reinterpret_cast<const qint16 *>(pcm.constData()), pcm.size() / 2)) {
            ++m_samples;
            if (std::abs(sample) < 1000)
                continue;
            if (m_heard.firstSound < 0) {
                m_heard.firstSound = now();
                m_heard.firstSample = m_samples;
            }
            m_heard.lastSound = now();
            m_heard.lastSample = m_samples;
        }
    }

    TestSoundServer m_server;
    Platform m_platform{std::make_unique<SystemClock>()};
    SpeechServer m_service;
    QProcess m_ear;
    QElapsedTimer m_time;
    Heard m_heard;
    qint64 m_samples = 0;
    int m_sentences = 0;
};

/// In milliseconds, for what is heard.
using Measure = double (*)(Listening &);

void speech(benchmark::State &state, Measure measure)
{
    Listening listening;
    if (!listening.start() || listening.say(1).firstSound < 0)
        return state.SkipWithError("nothing was heard");
    double worst = 0;
    for (auto _ : state) {
        const double time = std::abs(measure(listening));
        worst = std::max(worst, time);
        state.SetIterationTime(time / 1000);
    }
    state.counters["worst_ms"] = worst;
}

double firstSound(Listening &listening)
{
    return listening.say(1).firstSound;
}

/// The silence between two of five sentences; at most 350 ms.
double gapBetweenSentences(Listening &listening)
{
    return (listening.say(5).length() - 5 * listening.say(1).length()) / 4;
}

/// At most 50 ms.
double silenceAfterCancel(Listening &listening)
{
    const Listening::Heard heard = listening.say(5, 480ms);
    return std::max(heard.lastSound - heard.cancel, 0.0);
}

/// At most 50 ms, before or after.
double lipsFromSound(Listening &listening)
{
    const Listening::Heard heard = listening.say(1);
    return heard.firstLevel - heard.firstSound;
}

} // namespace

#define SPEECH_BENCHMARK(name)                                                                           \
    BENCHMARK_CAPTURE(speech, name, name)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond)
SPEECH_BENCHMARK(firstSound);
SPEECH_BENCHMARK(gapBetweenSentences);
SPEECH_BENCHMARK(silenceAfterCancel);
SPEECH_BENCHMARK(lipsFromSound);
