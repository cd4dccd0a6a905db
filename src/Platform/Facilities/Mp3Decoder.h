#pragma once

#include <QByteArray>

#include <optional>

struct mpg123_handle_struct;

/// Turns MP3 that arrives in pieces into the format of `Speaker`. Its library is loaded at first use.
class Mp3Decoder
{
public:
    Mp3Decoder();
    ~Mp3Decoder();
    Mp3Decoder(const Mp3Decoder &) = delete;
    Mp3Decoder &operator=(const Mp3Decoder &) = delete;

    /// The sound that this piece completes; none if it is broken, or if the library is missing.
    std::optional<QByteArray> decode(QByteArrayView piece);

private:
    mpg123_handle_struct *m_handle = nullptr;
};
