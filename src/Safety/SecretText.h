#pragma once

#include <QString>

/// Keys and passwords within a text, known by their form or by what they are called.
namespace SecretText {

/// With "[redacted]" in their place. What merely speaks of them stays, such as code that hands a password on.
QString redacted(QString text);
/// So many characters of that. Of a pasted file no more is read than they need.
QString redactedBeginning(const QString &text, qsizetype characters);

} // namespace SecretText
