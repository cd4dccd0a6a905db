/*
 * Plays short computed signals through the sound server. Playing only starts a stream; when that
 * becomes ready, its callback computes the whole sound, writes it at once and asks for a drain,
 * whose end disconnects the stream. No object of this program tracks a sound under way: the stream
 * carries its kind in the callback's pointer.
 */
#include "Platform/Linux/Sound/PulseSounds.h"

#include "Platform/Linux/Sound/PulseLibrary.h"
#include "Platform/Linux/Sound/SoundServer.h"

#include <cmath>
#include <mutex>
#include <numbers>
#include <vector>

namespace {

constexpr int rate = 24000;

/// Something struck: a tone and one overtone that die away.
struct Strike
{
    double hertz;
    double overtoneHertz;
    double seconds;
};

Strike strikeOf(Sound sound)
{
    switch (sound) {
    case Sound::Tink: return {2093, 5200, 0.06};
    case Sound::Pop: return {420, 840, 0.09};
    // Leaves the switch for the return below, so that the function has a result for any value.
    case Sound::Glass: break;
    }
    return {1568, 4327, 0.45};
}

std::vector<float> samplesOf(const Strike &strike)
{
    std::vector<float> samples(size_t(strike.seconds * rate));
    for (size_t i = 0; i < samples.size(); ++i) {
        const double time = double(i) / rate;
        const double turn = 2 * std::numbers::pi * time;
        // Rises over 3 ms, since a sudden start would click, and falls to e^-6, about 0.25 %, by
        // the end.
        const double loudness = std::min(time / 0.003, 1.0) * std::exp(-6 * time / strike.seconds);
        samples[i] =
            float(loudness * (0.2 * std::sin(turn * strike.hertz) + 0.05 * std::sin(turn * strike.overtoneHertz)));
    }
    return samples;
}

void stateChanged(pa_stream *stream, void *sound)
{
    if (pulse().stream_get_state(stream) != PA_STREAM_READY)
        return;
    const std::vector<float> samples = samplesOf(strikeOf(Sound(reinterpret_cast<intptr_t>(sound))));
    // Without a function to free them the samples are copied, so the local vector may go.
    pulse().stream_write(stream, samples.data(), samples.size() * sizeof(float), nullptr, 0, PA_SEEK_RELATIVE);
    const auto played = [](pa_stream *stream, int, void *) { pulse().stream_disconnect(stream); };
    SoundServer::forget(pulse().stream_drain(stream, played, nullptr));
}

} // namespace

void PulseSounds::play(Sound sound)
{
    if (!m_server->prepare())
        return;
    const std::scoped_lock locked(*m_server);
    m_server->whenConnected([server = m_server.get(), sound] {
        const pa_sample_spec format{PA_SAMPLE_FLOAT32NE, rate, 1};
        pa_stream *stream = pulse().stream_new(server->context(), "Signal", &format, nullptr);
        if (!stream)
            return;
        pulse().stream_set_state_callback(stream, stateChanged, reinterpret_cast<void *>(intptr_t(sound)));
        constexpr auto usual = uint32_t(-1);
        // Asks for a buffer of 50 ms: 1200 samples of 4 bytes, 4800 bytes.
        const pa_buffer_attr sizes{usual, rate / 20 * sizeof(float), usual, usual, usual};
        pulse().stream_connect_playback(stream, nullptr, &sizes, PA_STREAM_ADJUST_LATENCY, nullptr, nullptr);
        pulse().stream_unref(stream); // the connection keeps it until it has ended
    });
}
