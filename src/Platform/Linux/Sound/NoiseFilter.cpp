/*
 * Sends mono samples through WebRTC's audio processing, with a high-pass filter and strong noise
 * suppression. The library is looked up at run time. The processing takes exactly 10 ms at a time,
 * so samples that don't fill a piece wait in the filter for the next call.
 */
#include "Platform/Linux/Sound/NoiseFilter.h"

#include <QLibrary>

#include <algorithm>
#include <random>

#define WEBRTC_POSIX // the headers below ask for it
#include <webrtc/modules/audio_processing/include/audio_processing.h>

using namespace Qt::StringLiterals;

std::unique_ptr<NoiseFilter> NoiseFilter::make(int rate)
{
    using Create = decltype(static_cast<webrtc::AudioProcessing *(*)()>(&webrtc::AudioProcessing::Create));
    // This is the mangled name of AudioProcessing::Create without parameters, the same overload
    // that the cast above selects. The two must agree.
    static const auto create = reinterpret_cast<Create>(
        QLibrary::resolve(u"webrtc_audio_processing"_s, 1, "_ZN6webrtc15AudioProcessing6CreateEv"));
    std::unique_ptr<webrtc::AudioProcessing> processing(create ? create() : nullptr);
    if (!processing)
        return nullptr;
    processing->high_pass_filter()->Enable(true);
    processing->noise_suppression()->set_level(webrtc::NoiseSuppression::kHigh);
    processing->noise_suppression()->Enable(true);
    std::unique_ptr<NoiseFilter> filter(new NoiseFilter(std::move(processing), rate));
    filter->hearQuietRoom();
    return filter;
}

NoiseFilter::NoiseFilter(std::unique_ptr<webrtc::AudioProcessing> processing, int rate)
    : m_processing(std::move(processing)), m_rate(rate)
{
}

NoiseFilter::~NoiseFilter() = default;

/// The filter takes what it hears first for the noise. Without this it would swallow the first word of a user who
/// speaks at once.
void NoiseFilter::hearQuietRoom()
{
    std::minstd_rand random;
    std::uniform_real_distribution<float> noise(-0.005f, 0.005f);
    std::vector<float> room(size_t(m_rate) / 2);
    std::ranges::generate(room, [&] { return noise(random); });
    // Half a second makes 50 whole pieces at the supported rates, so no noise is left waiting in
    // front of the speech.
    filter(room);
}

std::span<const float> NoiseFilter::filter(std::span<const float> samples)
{
    m_waiting.insert(m_waiting.end(), samples.begin(), samples.end());
    const webrtc::StreamConfig format(m_rate, 1);
    const size_t piece = format.num_frames();
    // At 16 kHz a piece has 160 samples: of 500 waiting, 480 are ready and 20 stay.
    const size_t ready = m_waiting.size() / piece * piece;
    m_filtered.resize(ready);
    for (size_t begin = 0; begin < ready; begin += piece) {
        const float *from = &m_waiting[begin];
        float *to = &m_filtered[begin];
        m_processing->ProcessStream(&from, format, format, &to);
    }
    m_waiting.erase(m_waiting.begin(), m_waiting.begin() + ptrdiff_t(ready));
    return m_filtered;
}
