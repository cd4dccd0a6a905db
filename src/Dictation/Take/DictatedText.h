#pragma once

#include "Voice/Engines/DictationMode.h"

#include <optional>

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
    enum class Source { Speech, Snippet, Nothing };

    QString text;
    /// A snippet is typed as it was stored; nothing comes of a rewrite that can't be done.
    Source source = Source::Speech;
};

/// All but the articulating, which is a phase of its own.
Prepared prepared(const QString &heard, const Treatment &treatment, const DictionaryStore &dictionary,
                  const SnippetStore &snippets);
QString articulated(const QString &text, const DictionaryStore &dictionary);

/// The selected text, changed as the user said; a sentence that is no instruction takes its place. None if it is an
/// instruction that nobody here can follow.
std::optional<QString> applyRewrite(const QString &source, const QString &instruction);

} // namespace DictatedText
