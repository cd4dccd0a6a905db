#include "Dictation/Text/DictionaryRules.h"

#include "Dictation/Text/DictionaryPairPolicy.h"
#include "Dictation/Text/Tables/DictionaryWords.h"
#include "Platform/Text.h"

#include <map>

using namespace Qt::StringLiterals;

/// From Thai on, scripts put no spaces between words.
static bool isOfWord(const QString &text, qsizetype index)
{
    return index >= 0 && index < text.size() && text[index].isLetterOrNumber() && text[index] < u'\u0E00';
}

/// Only whole words: "cursor ide" is not in "cursor ideally". A find may begin or end with a sign, as "c++" does.
static bool isWhole(const QString &text, qsizetype start, qsizetype size)
{
    const qsizetype end = start + size;
    return !(isOfWord(text, start - 1) && isOfWord(text, start)) && !(isOfWord(text, end - 1) && isOfWord(text, end));
}

/// "Prose vs code" and "let Claude code it" name no product.
static bool isOrdinary(QStringView before, QStringView found)
{
    before = before.trimmed();
    const auto end = std::find_if_not(before.rbegin(), before.rend(), [](QChar c) { return c.isLetter(); });
    const QString former = before.last(end - before.rbegin()).toString().toLower();
    if (found.startsWith(u"vs "))
        return !former.isEmpty() && !Text::isAmong(former, DictionaryWords::beforeNames);
    return (found.endsWith(u" code") || found.endsWith(u" build"))
        && Text::isAmong(former, DictionaryWords::beforeVerbs);
}

DictionaryRules::DictionaryRules(const QList<DictionaryEntry> &entries)
{
    std::map<qsizetype, QList<Rule>, std::greater<>> byLength;
    for (const auto &[id, find, replace] : entries) {
        if (find != replace && !DictionaryPairPolicy::isBlocked(find, replace))
            byLength[Text::count(find)] << Rule{find.toCaseFolded(), replace,
                                                DictionaryPairPolicy::isProductPair(find, replace)};
    }
    for (const auto &[length, rules] : byLength)
        m_rules << rules;
}

qsizetype DictionaryRules::Rule::indexIn(const QString &text, const QString &foldedText, qsizetype from) const
{
    const auto isMeant = [&](qsizetype start) {
        const qsizetype size = foldedFind.size();
        return isWhole(foldedText, start, size)
            && !(isBuiltIn && isOrdinary(QStringView(text).left(start), QStringView(text).mid(start, size)));
    };
    qsizetype start = foldedText.indexOf(foldedFind, from);
    while (start >= 0 && !isMeant(start))
        start = foldedText.indexOf(foldedFind, start + 1);
    return start;
}

/// A plain search in a folded copy is far quicker than an expression for each pair. Folding keeps every position.
QString DictionaryRules::apply(QString text) const
{
    QString folded = text.toCaseFolded();
    for (const Rule &rule : m_rules) {
        QString result;
        qsizetype copied = 0;
        for (qsizetype start = rule.indexIn(text, folded, 0); start >= 0; start = rule.indexIn(text, folded, copied)) {
            const QString found = text.mid(start, rule.foldedFind.size());
            result += text.mid(copied, start - copied) + QString(rule.replace).replace("$0"_L1, found);
            copied = start + rule.foldedFind.size();
        }
        if (copied > 0) {
            text = result + text.mid(copied);
            folded = text.toCaseFolded();
        }
    }
    return text;
}
