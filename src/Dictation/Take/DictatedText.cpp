#include "Dictation/Take/DictatedText.h"

#include "Dictation/Text/ArticulateService.h"
#include "Dictation/Text/DictionaryStore.h"
#include "Dictation/Text/SnippetStore.h"
#include "Dictation/Text/TranscriptFormatter.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

QString DictatedText::prepared(const QString &heard, const Treatment &treatment, const DictionaryStore &dictionary,
                               const SnippetStore &snippets)
{
    QString text = heard.trimmed();
    if (treatment.mode == DictationMode::Rewrite && !treatment.rewriteSourceText.isEmpty())
        text = applyRewrite(treatment.rewriteSourceText, text);
    if (text.isEmpty())
        return text;
    if (treatment.stripLightFillers || treatment.mode == DictationMode::Articulate)
        text = TranscriptFormatter::stripHesitationFillers(text).text;
    text = dictionary.apply(text);
    return snippets.expand(text).value_or(text);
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
