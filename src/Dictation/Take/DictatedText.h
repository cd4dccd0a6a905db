#pragma once

#include "Voice/Engines/DictationMode.h"

#include <QString>

class DictionaryStore;
class SnippetStore;

/// From what was heard to what is typed.
namespace DictatedText {

struct Treatment
{
    DictationMode mode = DictationMode::Transcribe;
    bool stripLightFillers = true;
    QString rewriteSourceText = {};
};

/// Compiles the rules on another thread, while the user speaks.
void warm(DictationMode mode);

struct Prepared
{
    enum class Source { Speech, Snippet };

    QString text;
    Source source = Source::Speech; ///< a snippet is typed as it was stored
};

/// All but the articulating, which is a phase of its own.
Prepared prepared(const QString &heard, const Treatment &treatment, const DictionaryStore &dictionary,
                  const SnippetStore &snippets);
QString articulated(const QString &text, const DictionaryStore &dictionary);

} // namespace DictatedText
