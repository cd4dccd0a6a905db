#pragma once

#include <QString>

/// Which language a dictated text seems to be in, by its commonest words. Recognisers don't say it, or are set to another.
namespace TextLanguage {

enum class Guess { English, Other, Unclear };
Guess guess(const QString &text);

} // namespace TextLanguage
