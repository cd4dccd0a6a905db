/*
 * Widens wake phrases by what a recognizer may write instead. needles() normalizes each phrase,
 * adds name mirrors and greetings, and sorts; biasPhrases() then applies the greetings to the
 * mirrors as well, and leaves its additions unsorted at the end.
 */
#include "Settings/WakePhrasePolicy.h"

#include "Platform/Text.h"
#include "Settings/WakePhraseUtil.h"

#include <map>

using namespace Qt::StringLiterals;

static QStringList otherGreetings(const QString &phrase)
{
    if (!phrase.startsWith("hey "_L1))
        return {};
    const QString rest = phrase.sliced(4);
    return {"hi "_L1 + rest, "ok "_L1 + rest, "okay "_L1 + rest};
}

static QStringList nameMirrors(const QString &phrase)
{
    // An entry that doesn't occur yields the phrase unchanged, and needles() removes such
    // duplicates. "hey vessel" gains "hey vessa" here, then "hi vessel", "ok vessel" and "okay
    // vessel".
    static const struct
    {
        QString heard, mirror;
        bool alsoBeforeBlank;
    } names[] = {{u"ilvane"_s, u"elven"_s, true},
                 {u"elven"_s, u"ilvane"_s, true},
                 {u"vessa"_s, u"vessel"_s, false},
                 {u"vessel"_s, u"vessa"_s, false}};

    QStringList mirrors;
    for (const auto &[heard, mirror, alsoBeforeBlank] : names) {
        mirrors << (phrase == heard ? mirror : QString(phrase).replace(u' ' + heard, u' ' + mirror));
        if (alsoBeforeBlank)
            mirrors << QString(phrase).replace(heard + u' ', mirror + u' ');
    }
    return mirrors + otherGreetings(phrase);
}

QStringList WakePhrasePolicy::needles(const QStringList &phrases)
{
    QStringList found;
    for (const QString &phrase : phrases) {
        // Shorter forms, such as a lone "hey", are dropped.
        if (const QString form = WakePhraseUtil::normalize(phrase); Text::count(form) >= 4)
            found << form << nameMirrors(form);
    }
    found.removeDuplicates();
    return longestFirst(found);
}

QStringList WakePhrasePolicy::biasPhrases(const QStringList &phrases)
{
    const QStringList all = needles(phrases);
    QStringList found = all;
    // The "hey vessa" made from "hey vessel" gets its own "hi", "ok" and "okay" here, so five
    // needles become eight phrases.
    for (const QString &needle : all)
        found << otherGreetings(needle);
    found.removeDuplicates();
    return found;
}

QStringList WakePhrasePolicy::longestFirst(QStringList phrases)
{
    // A multimap puts equal keys behind one another in the order of insertion.
    std::multimap<qsizetype, QString, std::greater<>> byLength;
    for (const QString &phrase : std::as_const(phrases))
        byLength.emplace(Text::count(phrase), phrase);
    phrases.clear();
    for (const auto &[length, phrase] : byLength)
        phrases << phrase;
    return phrases;
}
