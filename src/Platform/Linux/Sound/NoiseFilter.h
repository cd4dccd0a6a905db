#pragma once

#include <memory>
#include <span>
#include <vector>

namespace webrtc {
class AudioProcessing;
}

/// Takes noise out of speech. It runs in this process: a filter in the sound server may crash the server, and all
/// programs fall silent.
class NoiseFilter
{
public:
    /// Null where the library is missing. The rate is 8, 16, 32 or 48 kHz.
    static std::unique_ptr<NoiseFilter> make(int rate);
    ~NoiseFilter();

    /// Takes in samples and gives what is ready, in whole pieces of 10 ms. The result is valid until the next call.
    std::span<const float> filter(std::span<const float> samples);

private:
    NoiseFilter(std::unique_ptr<webrtc::AudioProcessing> processing, int rate);
    void hearQuietRoom();

    std::unique_ptr<webrtc::AudioProcessing> m_processing;
    int m_rate;
    std::vector<float> m_waiting;
    std::vector<float> m_filtered;
};
