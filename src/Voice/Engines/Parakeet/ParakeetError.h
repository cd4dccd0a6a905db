/*
 * Ready-made errors of this engine, each a fixed kind with its sentence. The service returns them
 * as they are; the sentences reach the settings through the readiness status or a failed set-up.
 */
#pragma once

#include "Voice/Engines/SpeechError.h"

namespace ParakeetError {

inline const SpeechError modelMissing{SpeechError::ModelMissing,
                                      QStringLiteral("Parakeet model missing. Download it in Settings → Type.")};
// Looked for before the model: with both gone, this is the sentence that shows.
inline const SpeechError runtimeMissing{SpeechError::RuntimeMissing,
                                        QStringLiteral("Parakeet isn’t installed. Download it in Settings → Type.")};
inline const SpeechError emptyOutput{SpeechError::EmptyOutput, QStringLiteral("Parakeet produced no text")};
inline const SpeechError translateUnsupported{SpeechError::TranslateUnsupported,
                                              QStringLiteral("Parakeet doesn't translate. Type stays in English.")};
inline const SpeechError timeout{SpeechError::Timeout, QStringLiteral("Parakeet timed out")};

} // namespace ParakeetError
