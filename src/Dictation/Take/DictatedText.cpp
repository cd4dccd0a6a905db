#include "Dictation/Take/DictatedText.h"

#include "Dictation/Text/ArticulateService.h"
#include "Dictation/Text/DictionaryStore.h"
#include "Dictation/Text/Letters.h"
#include "Dictation/Text/SentenceSpacing.h"
#include "Dictation/Text/SnippetStore.h"
#include "Dictation/Text/TranscriptFormatter.h"
#include "Platform/Expression.h"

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

DictatedText::Prepared DictatedText::prepared(const QString &heard, const Treatment &treatment,
                                              const DictionaryStore &dictionary, const SnippetStore &snippets)
{
    using enum Prepared::Source;
    const QString spoken = heard.trimmed();
    if (spoken.isEmpty())
        return {};
    if (treatment.mode == DictationMode::Rewrite && !treatment.rewriteSourceText.isEmpty()) {
        const auto rewritten = applyRewrite(treatment.rewriteSourceText, spoken);
        if (rewritten != spoken) // written text has no hesitations, and would lose its indentation with them
            return {rewritten.value_or(QString()), rewritten ? Speech : Nothing};
    }
    const bool stripsFillers = treatment.stripLightFillers || treatment.mode == DictationMode::Articulate;
    const QString text = dictionary.apply(stripsFillers ? TranscriptFormatter::restripCoreFillers(spoken) : spoken);
    const auto expansion = snippetFor(text, snippets);
    return {expansion.value_or(text), expansion ? Snippet : Speech};
}

QString DictatedText::articulated(const QString &text, const DictionaryStore &dictionary)
{
    return dictionary.apply(ArticulateService::articulate(text));
}

std::optional<QString> DictatedText::applyRewrite(const QString &source, const QString &instruction)
{
    // The whole sentence must be the command: "use the lower bound" is none.
    static const Expression command(
        uR"((?i)^(?:please )?(?:(?:make|turn|change|convert|put|write|set) )?(?:(?:it|this|that|them|everything|the (?:text|selection)) )?)"
        uR"((?:(?:in|into|to|as) )?(?:all )?(?:a (?:bit|little) |much )?(?:(?<upper>upper(?:[ -]?case)?|caps|capitals|capital letters))"
        uR"(|(?<lower>lower(?:[ -]?case)?|small letters)|(?<title>title(?:[ -]?case)?)|(?<shorter>short(?:er|en)?|summar(?:y|i[sz]e)))"
        uR"()(?: (?:it|this|that|the (?:text|selection)))?(?:,? please)?[.!]?$)");
    static const Expression otherRequest(
        uR"((?i)^(?:please )?(?:(?:make|turn|change|convert) (?:it|this|that|the (?:text|selection))|rewrite|rephrase|reword|translate|correct|fix the (?:grammar|spelling|typos?))\b)");

    const QString said = instruction.simplified();
    const QRegularExpressionMatch asked = command->match(said);
    const auto isAsked = [&asked](QStringView name) { return !asked.captured(name).isEmpty(); };
    if (isAsked(u"upper"))
        return source.toUpper();
    if (isAsked(u"lower"))
        return source.toLower();
    if (isAsked(u"title"))
        return Text::capitalized(source);
    if (isAsked(u"shorter")) {
        constexpr qsizetype summaryWords = 12;
        const QStringList words = source.split(u' ', Qt::SkipEmptyParts);
        return words.size() > summaryWords ? QString(words.first(summaryWords).join(u' ') + u'…') : source;
    }
    constexpr qsizetype shortestSentence = 4;
    if (Letters::wordCount(said) < shortestSentence || otherRequest->match(said).hasMatch())
        return std::nullopt;
    return instruction;
}
