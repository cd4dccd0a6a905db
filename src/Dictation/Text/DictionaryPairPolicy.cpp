#include "Dictation/Text/DictionaryPairPolicy.h"

#include "Dictation/Text/Letters.h"
#include "Dictation/Text/Tables/DictionaryWords.h"

using namespace DictionaryWords;

bool DictionaryPairPolicy::isProductPair(const QString &find, const QString &replace)
{
    return std::ranges::any_of(productSeed,
                               [&](const Pair &seed) { return seed.find == find && seed.replace == replace; });
}

bool DictionaryPairPolicy::isBlocked(const QString &find, const QString &replace)
{
    const QString from = find.trimmed(), to = replace.trimmed();
    if (from.isEmpty() || to.isEmpty())
        return true;
    if (isProductPair(from, to))
        return false;

    const QString lowerFrom = from.toLower(), lowerTo = to.toLower();
    const bool isOneWord = Letters::wordCount(from) == 1;
    const bool addsRemark = lowerTo.startsWith(lowerFrom) && Text::count(lowerTo) >= Text::count(from) + 3
        && Text::containsAny(lowerTo, {u"use this", u"i meant", u". "});
    const bool cutsWordShort = isOneWord && lowerFrom.startsWith(lowerTo)
        && Text::count(lowerTo) < Text::count(lowerFrom) && Text::first(from, 1) == Text::first(to, 1);
    const bool leavesEverydayWord = !isOneWord && Text::isAmong(lowerTo, blockedFinds);
    return Text::isAmong(lowerFrom, blockedFinds) || addsRemark || cutsWordShort || leavesEverydayWord;
}
