#include "Dictation/Models/TranscriptionEngine.h"

using namespace Qt::StringLiterals;

QString detail(TranscriptionEngine engine)
{
    switch (engine) {
    case TranscriptionEngine::Viridu: return u"English · local · Type + Talk · download required"_s;
    case TranscriptionEngine::OpenAI: return u"Type + Talk: OpenAI cloud (API key) · failures may use System Speech"_s;
    case TranscriptionEngine::AppleSpeech:
        return u"Type: System Speech · live partials · Talk: Whisper with Speech fallback"_s;
    case TranscriptionEngine::Parakeet:
        return u"Local NVIDIA Parakeet · Type + Talk · fallback may use System Speech"_s;
    case TranscriptionEngine::Whisper:
        return u"Local whisper.cpp · Type + Talk · download required · fallback may use System Speech"_s;
    }
    return {};
}
