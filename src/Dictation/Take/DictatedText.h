#pragma once

#include "Voice/Engines/DictationMode.h"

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

/// All but the articulating, which is a phase of its own.
QString prepared(const QString &heard, const Treatment &treatment, const DictionaryStore &dictionary,
                 const SnippetStore &snippets);
QString articulated(const QString &text, const DictionaryStore &dictionary);

/// The selected text, changed as the user said.
QString applyRewrite(const QString &source, const QString &instruction);

} // namespace DictatedText
