#pragma once

#include <QString>

/// The named lists of `Phrase`, as "{machine}".
namespace PhraseWords {

/// What such a list takes, as a pattern; none if there is no list of that name.
QString pattern(const QString &name);

/// Text from outside, as part of a form: it stands for itself.
QString quoted(const QString &text);

} // namespace PhraseWords
