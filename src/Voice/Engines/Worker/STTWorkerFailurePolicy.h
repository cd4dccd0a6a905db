#pragma once

#include "Voice/Engines/SpeechError.h"

namespace STTWorkerFailurePolicy {

/// Whether a worker is replaced after this error.
inline bool shouldShutdown(const SpeechError &error)
{
    return error.kind != SpeechError::Cancelled && error.kind != SpeechError::EmptyOutput;
}

} // namespace STTWorkerFailurePolicy
