/*
 * Ready-made errors of this engine, each a fixed kind with its sentence. Two of them ask for a
 * download: one if the engine isn't there, one if its model is broken.
 */
#pragma once

#include "Voice/Engines/SpeechError.h"

namespace ViriduError {

// Also the installer's sentence when the script ends well but files are still missing.
inline const SpeechError runtimeMissing{SpeechError::RuntimeMissing,
                                        QStringLiteral("Download Viridu 2 in Settings → Type.")};
// `SpeechError` has no kind for damage, so it counts as a missing model: a new download helps in
// both cases.
inline const SpeechError damaged{SpeechError::ModelMissing,
                                 QStringLiteral("Viridu 2 is damaged. Download it again in Settings → Type.")};
inline const SpeechError stopped{SpeechError::Failed, QStringLiteral("Viridu 2 stopped. Try again.")};
inline const SpeechError emptyOutput{SpeechError::EmptyOutput, QStringLiteral("Viridu 2 produced no text")};
inline const SpeechError translateUnsupported{SpeechError::TranslateUnsupported,
                                              QStringLiteral("Viridu 2 supports English transcription only.")};
inline const SpeechError timeout{SpeechError::Timeout,
                                 QStringLiteral("Viridu 2 timed out. Try again or select another speech engine.")};

} // namespace ViriduError
