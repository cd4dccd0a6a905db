#pragma once

#include "Platform/Cases.h"

#include <QCoroTask>

#include <functional>
#include <stop_token>

/// A voice, and the service that speaks with it.
struct SpeechVoice
{
    enum Engine { Edge, OpenAI, System };
    static constexpr QStringView female = u"female", male = u"male"; ///< the names of the system's voices

    Engine engine;
    QString name;
    bool operator==(const SpeechVoice &) const = default;
};
CASES(SpeechVoice::Engine, {Edge, u"edge", u"Edge TTS"}, {OpenAI, u"openai", u"OpenAI TTS"},
      {System, u"system", u"the system voice"})

enum class SynthesisError { Unreachable, Refused, Stalled, BrokenSound, Cancelled };
CASES(SynthesisError, {Unreachable, u"unreachable"}, {Refused, u"refused"}, {Stalled, u"stalled"},
      {BrokenSound, u"no usable sound"}, {Cancelled, u"cancelled"})

/// Takes sound in the format of `Speaker` as it arrives. A piece may end inside a sample.
using SoundSink = std::function<void(const QByteArray &pcm)>;
/// Ends with the failure, if there is one. The caller sets the time limit. The sink is not called after a stop.
using Synthesis = QCoro::Task<std::optional<SynthesisError>>;
