#include "Dictation/Text/TranscriptFormatter.h"

#include "Dictation/Text/DictationAppProfile.h"
#include "Dictation/Text/DottedToken.h"
#include "Dictation/Text/Letters.h"
#include "Dictation/Text/SentenceSpacing.h"
#include "Dictation/Text/Tables/FormatterRules.h"

using namespace Qt::StringLiterals;

static QString normalizeCharacters(QString text)
{
    text.replace("\r\n"_L1, "\n"_L1).replace(u'\r', u'\n').replace(u'\u00A0', u' ');
    return text.remove(u'\u200B').remove(u'\uFEFF');
}

QString TranscriptFormatter::normalizeLayout(const QString &text)
{
    return TextRule::applyAll(FormatterRules::layout, text).trimmed();
}

/// Gives the number of words that went.
static qint64 collapseRepeats(QString &text)
{
    using namespace TranscriptFormatter;
    const qint64 words = Letters::wordCount(text);
    text = collapseRepeatedPhrases(collapseRepeatedWords(collapseMeantRepeats(text)));
    return std::max<qint64>(words - Letters::wordCount(text), 0);
}

static QString fixPunctuationSpacing(const QString &text)
{
    QString joined;
    qsizetype copied = 0;
    for (const QRegularExpressionMatch &space : FormatterRules::spaceBeforePunctuation->globalMatch(text)) {
        if (DottedToken::beginsWithDotfile(QStringView(text).sliced(space.capturedEnd())))
            continue;
        joined += text.sliced(copied, space.capturedStart() - copied);
        copied = space.capturedEnd();
    }
    return TranscriptFormatter::normalizeLayout(
        TextRule::applyAll(FormatterRules::punctuationSpacing, joined + text.sliced(copied)));
}

static QString capitalizeSentences(const QString &text)
{
    const QStringList characters = Text::characters(text);
    QString result;
    bool capitalizesNext = true;
    for (qsizetype i = 0; i < characters.size(); ++i) {
        const QString &character = characters[i];
        if (capitalizesNext && Letters::isLetter(character)) {
            result += SentenceSpacing::isVersionToken(i, characters) ? character : character.toUpper();
            capitalizesNext = false;
            continue;
        }
        result += character;
        if (character == u"\n" || SentenceSpacing::isSentenceBoundary(characters, i))
            capitalizesNext = true;
        else if (character == u"." || Letters::isNumber(character)) // "5 files changed"
            capitalizesNext = false;
    }
    return FormatterRules::loneI.applied(result);
}

static QString ensureTerminalPunctuation(const QString &text)
{
    const QString trimmed = text.trimmed();
    const bool isClosed = Text::isAmong(Text::last(trimmed, 1), {u".", u"!", u"?", u"…", u"\"", u"'", u")"});
    const bool isPathOrAddress = trimmed.contains("://"_L1) || Text::startsWithAny(trimmed, {u"/", u"~"});
    const bool isList = Text::containsAny(trimmed, {u"\n•", u"\n1."});
    const auto letters = std::ranges::count_if(trimmed.toUcs4(), [](char32_t point) { return QChar::isLetter(point); });
    const bool isSentence =
        Text::count(trimmed) >= 12 && trimmed.split(u' ', Qt::SkipEmptyParts).size() >= 4 && letters >= 9;
    return isSentence && !isClosed && !isPathOrAddress && !isList ? QString(text + u'.') : text;
}

DictationCleanupReport TranscriptFormatter::formatWithReport(const QString &raw, const Options &options,
                                                             const QString &profileKind)
{
    DictationCleanupReport report = DictationCleanupReport::identity(raw, profileKind);
    QString text = normalizeCharacters(raw);
    if (options.smartPunctuation)
        text = TextRule::applyAll(FormatterRules::spokenPunctuation, text);

    if (options.collapseRepeats)
        report.repeatsCollapsed = collapseRepeats(text);
    if (options.stripLightFillers) {
        const StripResult stripped = stripHesitationFillers(text);
        text = stripped.text;
        report.fillersRemoved = stripped.removedCount;
        report.repeatsCollapsed += stripped.repeatsCount;
    }
    text = collapseSyllableStammer(text);
    if (options.collapseRepeats) // again: fillers and stammers have stood between equal words
        report.repeatsCollapsed += collapseRepeats(text);

    if (options.structureLists) {
        const QString before = std::exchange(text, structureSpokenLists(text));
        report.listsStructured = text != before;
    }
    text = normalizeLayout(text);
    if (options.smartPunctuation)
        text = fixPunctuationSpacing(text);
    if (options.spaceSentences)
        text = SentenceSpacing::spaceSentenceBoundaries(text);

    if (options.smartPunctuation && options.plainShellSafe) {
        text = Letters::withFirstRaised(text);
    } else if (options.smartPunctuation) {
        text = capitalizeSentences(text);
        if (options.ensureEndPunctuation)
            text = ensureTerminalPunctuation(text);
    }
    report.cleaned = text.trimmed();
    return report;
}

QString TranscriptFormatter::format(const QString &text, const Options &options)
{
    return formatWithReport(text, options, Cases::rawValue(DictationAppProfile::Kind::Prose)).cleaned;
}

TranscriptFormatter::Options TranscriptFormatter::options(const QString &bundleID, Switches switches)
{
    return DictationAppProfile::profile(bundleID).formatterOptions(switches);
}

DictationCleanupReport TranscriptFormatter::formatWithReport(const QString &text, const QString &bundleID,
                                                             Switches switches)
{
    const DictationAppProfile profile = DictationAppProfile::profile(bundleID);
    return formatWithReport(text, profile.formatterOptions(switches), Cases::rawValue(profile.kind));
}

QString TranscriptFormatter::cleanForDictation(const QString &text, const QString &bundleID, Switches switches)
{
    return formatWithReport(text, bundleID, switches).cleaned;
}

QString TranscriptFormatter::collapseMeantRepeats(const QString &text)
{
    return FormatterRules::meantRepeat.repeated(text, 4);
}

QString TranscriptFormatter::collapseRepeatedWords(const QString &text)
{
    return FormatterRules::repeatedWord.repeated(text, 3);
}

QString TranscriptFormatter::collapseRepeatedPhrases(const QString &text)
{
    QString result = text;
    for (const TextRule &rule : FormatterRules::repeatedPhrases)
        result = rule.repeated(result, 2);
    return result;
}

QString TranscriptFormatter::collapseSyllableStammer(const QString &text)
{
    return TextRule::applyAll(FormatterRules::stammers, text);
}

QString TranscriptFormatter::structureSpokenLists(const QString &text)
{
    if (!FormatterRules::listTrigger->match(text).hasMatch())
        return text;
    return normalizeLayout(TextRule::applyAll(FormatterRules::listItems, text));
}
