#include "Dictation/Text/DictionaryRules.h"

#include "Dictation/Text/DictionaryPairPolicy.h"
#include "Platform/Text.h"

#include <map>

using namespace Qt::StringLiterals;

static bool isAsciiLetterOrDigit(const QString &text, qsizetype index)
{
    return index >= 0 && index < text.size() && text[index].unicode() < 0x80 && text[index].isLetterOrNumber();
}

DictionaryRules::DictionaryRules(const QList<DictionaryEntry> &entries)
{
    std::map<qsizetype, QList<Rule>, std::greater<>> byLength;
    for (const auto &[id, find, replace] : entries) {
        if (find != replace && !DictionaryPairPolicy::isBlocked(find, replace)) {
            const bool isOneWord = std::ranges::none_of(find, [](QChar unit) { return unit.isSpace(); });
            byLength[Text::count(find)] << Rule{find.toCaseFolded(), replace, isOneWord};
        }
    }
    for (const auto &[length, rules] : byLength)
        m_rules << rules;
}

qsizetype DictionaryRules::Rule::indexIn(const QString &foldedText, qsizetype from) const
{
    qsizetype start = foldedText.indexOf(foldedFind, from);
    while (
        start >= 0 && isOneWord
        && (isAsciiLetterOrDigit(foldedText, start - 1) || isAsciiLetterOrDigit(foldedText, start + foldedFind.size())))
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
        for (qsizetype start = rule.indexIn(folded, 0); start >= 0; start = rule.indexIn(folded, copied)) {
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
