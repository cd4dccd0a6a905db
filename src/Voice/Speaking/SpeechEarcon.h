#pragma once

#include <QByteArray>

/// The soft tone that bridges the wait for OpenAI's first word.
namespace SpeechEarcon {

QByteArray pcm();

} // namespace SpeechEarcon
