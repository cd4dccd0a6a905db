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
        // Long enough, and with all that it takes, to pass every table.
        const QString sample =
            u"um, please add a button to the settings page and then make it blue, number one here and number two there"_s;
        if (mode == DictationMode::Articulate)
            ArticulateService::articulate(sample);
        else
            TranscriptFormatter::stripHesitationFillers(sample);
    });
}

/// Recognizers end all that they hear like a sentence, also the trigger of a snippet.
static std::optional<QString> snippetFor(const QString &text, const SnippetStore &snippets)
{
    const auto exact = snippets.expand(text);
    const bool hasFinalMark = Text::isAmong(Text::last(text, 1), SentenceSpacing::sentenceTerminators);
    return exact || !hasFinalMark ? exact : snippets.expand(text.chopped(1));
}

QString DictatedText::prepared(const QString &heard, const Treatment &treatment, const DictionaryStore &dictionary,
                               const SnippetStore &snippets)
{
    const QString spoken = heard.trimmed();
    QString text = spoken;
    if (treatment.mode == DictationMode::Rewrite && !treatment.rewriteSourceText.isEmpty())
        text = applyRewrite(treatment.rewriteSourceText, text);
    if (text.isEmpty())
        return text;
    // Written text has no hesitations, and would lose its indentation with them.
    if (text == spoken && (treatment.stripLightFillers || treatment.mode == DictationMode::Articulate))
        text = TranscriptFormatter::restripCoreFillers(text);
    text = dictionary.apply(text);
    return snippetFor(text, snippets).value_or(text);
}

QString DictatedText::articulated(const QString &text, const DictionaryStore &dictionary)
{
    const QString polished = dictionary.apply(ArticulateService::articulate(text));
    const bool isUnchanged = polished.trimmed().compare(text, Qt::CaseInsensitive) == 0;
    return isUnchanged ? ArticulateService::articulate("I want the following: "_L1 + text) : polished;
}

QString DictatedText::applyRewrite(const QString &source, const QString &instruction)
{
    const QString asked = instruction.toLower();
    if (asked.contains("upper"_L1))
        return source.toUpper();
    if (asked.contains("lower"_L1))
        return source.toLower();
    if (asked.contains("title"_L1))
        return Text::capitalized(source);

    constexpr qsizetype summaryWords = 12;
    const QStringList words = source.split(u' ', Qt::SkipEmptyParts);
    if (Text::containsAny(asked, {u"shorter", u"summar"}) && words.size() > summaryWords)
        return words.first(summaryWords).join(u' ') + u'…';
    return instruction.split(u' ', Qt::SkipEmptyParts).size() > 3 ? instruction : source;
}
