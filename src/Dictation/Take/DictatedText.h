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
    enum class Source { Speech, Snippet, Rewrite };

    QString text;
    Source source = Source::Speech; ///< anything else is typed as it stands
};

/// All but the articulating, which is a phase of its own.
Prepared prepared(const QString &heard, const Treatment &treatment, const DictionaryStore &dictionary,
                  const SnippetStore &snippets);
QString articulated(const QString &text, const DictionaryStore &dictionary);

} // namespace DictatedText
