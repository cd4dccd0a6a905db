/*
 * Maps each engine to one line of explanation, longer than the label it has in the header.
 */
#include "Dictation/Models/TranscriptionEngine.h"

using namespace Qt::StringLiterals;

QString detail(TranscriptionEngine engine)
{
    switch (engine) {
    case TranscriptionEngine::Viridu: return u"English · local · Type + Talk · download required"_s;
    case TranscriptionEngine::OpenAI: return u"Type + Talk: OpenAI cloud (API key)"_s;
    case TranscriptionEngine::AppleSpeech: return u"Type + Talk · live partials · English only, often mishears"_s;
    case TranscriptionEngine::Parakeet: return u"Local NVIDIA Parakeet · Type + Talk"_s;
    case TranscriptionEngine::Whisper: return u"Local whisper.cpp · Type + Talk · download required"_s;
    }
    // Reached only with a value that is no enumerator; the caller then gets a null string.
    return {};
}
