#pragma once

#include <QStringList>

#include <optional>

/// Keys and passwords within a text, known by their form or by what they are called.
namespace SecretText {

constexpr QLatin1StringView blank("[redacted]");

/// With a `blank` in the place of each. What merely speaks of them stays, such as code that hands a password on.
QString redacted(QString text);
/// So many characters of that. Of a pasted file no more is read than they need.
QString redactedBeginning(const QString &text, qsizetype characters);

/// Without those that are known by their form. For what the user writes himself: behind his "reset-password: " stands a
/// command, and it would be lost.
QString withoutKeys(QString text);

/// For whoever may write the text back: each blank has a mark that tells which secret it stands for, as in
/// "[redacted-3f2a9c]".
QString marked(QString text);
/// As `marked`. The links in it can be opened from now on.
QString markedWithLinks(const QString &text);
/// Such a link as it really is. None for any other: with a mark behind another address, the secret would go there.
std::optional<QString> wholeLink(const QString &link);
/// A new version of `original`, with the secrets in place of their marks. None if one is of another text or would no
/// longer be known for a secret.
std::optional<QString> restored(const QString &text, const QString &original);
/// The first places where `original` has a secret that the new version lacks, as in "password: [redacted-3f2a9c]".
QStringList lost(const QString &text, const QString &original);
/// The first marked blank; empty if there is none.
QString firstMark(const QString &text);

} // namespace SecretText
