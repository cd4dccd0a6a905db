#pragma once

#include <QString>

/// Pairs that would do more harm than good: of everyday words, or with a remark in place of a replacement.
namespace DictionaryPairPolicy {

bool isBlocked(const QString &find, const QString &replace);
/// Whether every new dictionary begins with this pair.
bool isProductPair(const QString &find, const QString &replace);

} // namespace DictionaryPairPolicy
