#pragma once

#include <QCoroTask>
#include <QString>

#include <functional>
#include <optional>
#include <stop_token>

/// Who speaks.
struct SpeechVoice
{
    enum Engine { Edge, OpenAI, System };
    Engine engine;
    QString name;
    bool operator==(const SpeechVoice &) const = default;
};

struct SynthesisError
{
    enum Kind { Unreachable, Refused, Stalled, BrokenSound, Cancelled };
    Kind kind;
    int status = 0; ///< of a server that refused
};

/// Takes sound in the format of `Speaker` as it arrives. A piece may end inside a sample.
using SoundSink = std::function<void(const QByteArray &pcm)>;
/// Ends with the failure, if there is one. Its sink is not called after a stop.
using Synthesis = QCoro::Task<std::optional<SynthesisError>>;

/// A service that is silent for so long has stalled.
inline constexpr std::chrono::seconds synthesisPatience{4};
