/*
 * Brings phrases and transcripts to one form, splits phrase lists and finds a closing phrase in
 * what was said. normalize() is the common ground: sleepMatch() applies it to both sides, and
 * WakePhrasePolicy to the wake phrases. expandedPhrases() takes the variants from WakePhrasePolicy
 * and rewrites them with the aliases of SpeechLexicon.
 */
#include "Settings/WakePhraseUtil.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Settings/SpeechLexicon.h"
#include "Settings/WakePhrasePolicy.h"

using namespace Qt::StringLiterals;

QString WakePhraseUtil::normalize(const QString &text)
{
    QString form;
    // Decomposed first, so that an accent is a character of its own and can be dropped: "é"
    // becomes "e".
    for (const QChar character : text.normalized(QString::NormalizationForm_D)) {
        const bool isAccent = character >= u'\u0300' && character <= u'\u036f';
        // Apostrophes vanish, so "that's" becomes "thats"; other punctuation becomes a blank and
        // parts words. Marks outside the accent range stay.
        if (!isAccent && !u"'’`"_s.contains(character))
            form += character.isLetterOrNumber() || character.isMark() ? character : QChar(u' ');
    }
    form = form.normalized(QString::NormalizationForm_C).toLower().simplified();

    // Parts a greeting that was written together with the name: "okvessa" becomes "ok vessel".
    for (const auto greeting : {"hey"_L1, "hi"_L1, "ok"_L1, "okay"_L1, "brill"_L1}) {
        for (const auto &name : {u"vessa"_s, u"vessel"_s})
            form.replace(greeting + name, greeting + u" vessel"_s);
    }
    form.replace(" vessa"_L1, " vessel"_L1).replace("vessa "_L1, "vessel "_L1);
    // Alone, the name has no blank beside it, so the replacements above miss it.
    return form == "vessa"_L1 ? u"vessel"_s : form;
}

QStringList WakePhraseUtil::parsePhraseList(const QString &text)
{
    static const Expression separator(uR"([,;]|(?<!\r)\n)");

    QStringList phrases;
    for (const QString &piece : text.split(separator)) {
        if (const QString phrase = piece.trimmed(); !phrase.isEmpty())
            phrases << phrase;
    }
    return phrases;
}

const QStringList &WakePhraseUtil::builtInSleepPhrases()
{
    static const QStringList phrases{u"thank you"_s,   u"thanks"_s,         u"thanks a lot"_s,  u"thank u"_s,
                                     u"thankyou"_s,    u"thats enough"_s,   u"that's enough"_s, u"that is enough"_s,
                                     u"that enough"_s, u"enough already"_s, u"thats all"_s,     u"that's all"_s,
                                     u"that is all"_s, u"goodbye"_s,        u"good bye"_s,      u"bye"_s,
                                     u"bye bye"_s,     u"stop listening"_s, u"stop talking"_s,  u"go to sleep"_s,
                                     u"good night"_s,  u"goodnight"_s,      u"were done"_s,     u"we're done"_s,
                                     u"we are done"_s, u"im done"_s,        u"i'm done"_s,      u"i am done"_s};
    return phrases;
}

std::optional<QString> WakePhraseUtil::sleepMatch(const QString &text, const QStringList &phrases)
{
    const QString said = normalize(text);
    const qsizetype length = Text::count(said);
    QStringList candidates = builtInSleepPhrases();
    for (const QString &phrase : phrases)
        candidates << phrase.trimmed();

    // The longest goes first and is returned as listed, so "thats all" gives "that's all", whose
    // form is the same.
    for (const QString &candidate : WakePhrasePolicy::longestFirst(candidates)) {
        const QString phrase = normalize(candidate);
        if (phrase.isEmpty())
            continue;
        const qsizetype rest = length - Text::count(phrase);
        // At the end, up to 28 other characters may come before the phrase, the blank included:
        // "okay thank you" has 5.
        const bool closes = said.endsWith(u' ' + phrase) && rest <= 28;
        // The added blanks let only whole words match, also when the phrase is all that was said.
        // Elsewhere in the text, it counts if the whole has at most 40 characters or the rest at
        // most 20.
        const bool isWithin = (u' ' + said + u' ').contains(u' ' + phrase + u' ') && (length <= 40 || rest <= 20);
        if (closes || isWithin)
            return candidate;
    }
    return std::nullopt;
}

QStringList WakePhraseUtil::expandedPhrases(const QStringList &phrases)
{
    QStringList expanded = WakePhrasePolicy::biasPhrases(phrases);
    for (QString &phrase : expanded)
        phrase = SpeechLexicon::applyAliasesPreservingStructure(phrase);
    // Sorted after the aliases, since these can change a phrase's length.
    return WakePhrasePolicy::longestFirst(expanded);
}
