#pragma once

#include <QHash>
#include <QString>

#include <optional>

/// Private keys, and services' keys that begin with a known sign. No other text is taken for a secret.
namespace SecretText {

constexpr QLatin1StringView blank("[redacted]");

/// The text with a `blank` in the place of each key.
QString redacted(QString text);
/// The first characters of `redacted`. Of a pasted file no more is read than they need.
QString redactedBeginning(const QString &text, qsizetype characters);

/// For whoever may write the text back: each blank has a mark that tells which key it stands for, as in
/// "[redacted-3f2a9c]". The marks are others after each start of the program.
QString marked(QString text);
/// The first marked blank; empty if there is none.
QString firstMark(const QString &text);

/// What the blanks stand for. One that a text has by itself stands for itself.
using Blanks = QHash<QString, QString>;
Blanks blanksOf(const QString &text);
/// The text with the keys in their places. None if a blank is not known.
std::optional<QString> restored(const QString &text, const Blanks &known);

} // namespace SecretText
