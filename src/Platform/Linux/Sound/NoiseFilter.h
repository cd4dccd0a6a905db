#pragma once

#include <memory>
#include <span>
#include <vector>

namespace webrtc {
class AudioProcessing;
}

/// Takes noise out of speech, in this process: a filter in the sound server may crash that, and all programs fall silent.
class NoiseFilter
{
public:
    /// Nothing where its library is missing. The rate is 8, 16, 32 or 48 kHz.
    static std::unique_ptr<NoiseFilter> make(int rate);
    ~NoiseFilter();

    /// What is ready of all that has come, in whole pieces of 10 ms. Valid until the next call.
    std::span<const float> filter(std::span<const float> samples);

private:
    NoiseFilter(std::unique_ptr<webrtc::AudioProcessing> processing, int rate);
    void hearQuietRoom();

    std::unique_ptr<webrtc::AudioProcessing> m_processing;
    int m_rate;
    std::vector<float> m_waiting;
    std::vector<float> m_filtered;
};
