#include "Desktop/Control/LastingWords.h"

#include "Platform/Expression.h"

#include <algorithm>

QString LastingWords::of(QString text)
{
    static const Expression news(uR"(^\(\d+\)|\d+([.,]\d+)?\s?%|\d+(:\d\d)+|[*•\p{So}]\s?)");
    return text.remove(news).trimmed();
}

static QStringList wordsOf(const QString &text)
{
    static const Expression between(uR"([^\p{L}\p{N}]*\s[^\p{L}\p{N}]*)");
    return text.split(between, Qt::SkipEmptyParts);
}

bool LastingWords::areSame(const QString &before, const QStringList &looks)
{
    QList<QStringList> seen;
    for (const QString &look : looks)
        seen << wordsOf(look);
    const auto holdsStill = [&seen](const QString &word) {
        const auto haveIt = [&word](const QStringList &one, const QStringList &next) {
            return one.contains(word) && next.contains(word);
        };
        return std::ranges::adjacent_find(seen, haveIt) != seen.end();
    };
    QList<QStringList> all = seen;
    all.prepend(wordsOf(before));
    QList<qsizetype> passing;
    for (QStringList &words : all)
        passing << words.removeIf([&](const QString &word) { return !holdsStill(word); });
    return std::ranges::count(all, all.first()) == all.size()
        && passing.first() <= *std::max_element(passing.begin() + 1, passing.end());
}
