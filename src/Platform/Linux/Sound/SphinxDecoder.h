#pragma once

#include <QString>

#include <memory>
#include <span>

struct ps_decoder_s;

/// PocketSphinx with its English model. It loads in 0.4 s and takes 100 MB, so don't keep one. For one thread at a
/// time.
class SphinxDecoder
{
public:
    static bool isInstalled();
    /// None if the library or the model can't be loaded.
    static std::unique_ptr<SphinxDecoder> load();

    explicit SphinxDecoder(ps_decoder_s *decoder) : m_decoder(decoder) {}
    ~SphinxDecoder();
    SphinxDecoder(const SphinxDecoder &) = delete;
    SphinxDecoder &operator=(const SphinxDecoder &) = delete;

    /// The words of a whole utterance.
    QString decode(std::span<const float> samples);
    /// The words so far of an utterance that goes on. A decoder does only one of the two.
    QString hear(std::span<const float> samples);

private:
    QString hypothesis() const;

    ps_decoder_s *m_decoder;
    bool m_isListening = false;
};
