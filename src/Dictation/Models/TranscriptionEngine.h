#pragma once

#include "Platform/Cases.h"

/// What turns speech into text, for Type and for Talk. The label is its display name.
enum class TranscriptionEngine { Viridu, OpenAI, AppleSpeech, Parakeet, Whisper };
CASES(TranscriptionEngine, {Viridu, u"viridu", u"Viridu 2 (default)"},
      {OpenAI, u"openai", u"OpenAI (gpt-4o-transcribe)"}, {AppleSpeech, u"appleSpeech", u"System Speech"},
      {Parakeet, u"parakeet", u"Parakeet (NVIDIA)"}, {Whisper, u"whisper", u"Whisper (download)"})

QString detail(TranscriptionEngine engine);
