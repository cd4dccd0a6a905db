#include "Dictation/Take/DictatedText.h"

#include "Dictation/Text/ArticulateService.h"
#include "Dictation/Text/DictionaryStore.h"
#include "Dictation/Text/SentenceSpacing.h"
#include "Dictation/Text/SnippetStore.h"
#include "Dictation/Text/TranscriptFormatter.h"
#include "Platform/Text.h"

#include <QThreadPool>

using namespace Qt::StringLiterals;

void DictatedText::warm(DictationMode mode)
{
    QThreadPool::globalInstance()->start([mode] {
        const QString sample = u"um, please add a button; make it blue"_s;
        if (mode == DictationMode::Articulate)
            ArticulateService::articulate(sample);
        else
            TranscriptFormatter::restripCoreFillers(sample);
    });
}

/// Recognizers end all that they hear like a sentence, also the trigger of a snippet.
static std::optional<QString> snippetFor(const QString &text, const SnippetStore &snippets)
{
    const auto exact = snippets.expand(text);
    const bool hasFinalMark = Text::isAmong(Text::last(text, 1), SentenceSpacing::sentenceTerminators);
    return exact || !hasFinalMark ? exact : snippets.expand(text.chopped(1));
}

DictatedText::Prepared DictatedText::prepared(const QString &heard, const Treatment &treatment,
                                              const DictionaryStore &dictionary, const SnippetStore &snippets)
{
    using enum Prepared::Source;
    const QString spoken = heard.trimmed();
    if (spoken.isEmpty())
        return {};
    const bool stripsFillers = treatment.stripLightFillers || treatment.mode == DictationMode::Articulate;
    const QString text = dictionary.apply(stripsFillers ? TranscriptFormatter::restripCoreFillers(spoken) : spoken);
    const auto expansion = snippetFor(text, snippets);
    return {expansion.value_or(text), expansion ? Snippet : Speech};
}

QString DictatedText::articulated(const QString &text, const DictionaryStore &dictionary)
{
    return dictionary.apply(ArticulateService::articulate(text));
}
