#pragma once

#include <QString>

#include <optional>

/// Keys and passwords within a text, known by their form or by what they are called.
namespace SecretText {

constexpr QLatin1StringView blank("[redacted]");

/// With a `blank` in the place of each. What merely speaks of them stays, such as code that hands a password on.
QString redacted(QString text);
/// So many characters of that. Of a pasted file no more is read than they need.
QString redactedBeginning(const QString &text, qsizetype characters);
/// For a new version of `original` by somebody who was shown only that: it gets them back, each by the line in which it
/// stood. None if one isn't known any more.
std::optional<QString> restored(const QString &text, const QString &original);

} // namespace SecretText
