#pragma once

#include <QString>

#include <functional>

/// What stands for a key or password where it isn't shown, as in "[redacted-3f2a9c]".
namespace SecretMarks {

/// The same for the same secret. It tells nothing of it: who doesn't know the salt can't try words.
QString of(const QString &secret);

/// The last one before that position, which may tell what the secret there is. Marks don't count.
QString wordBefore(qsizetype at, const QString &text);

/// Called "DB_PW" now, a password is no longer known by its name. From now on, a secret of this mark and length is known
/// behind the words that it has before it in `text`, where its mark stands.
void learn(const QString &text, const QString &mark, qsizetype length);

using Blanking = std::function<QString(const QString &secret)>;
/// In place of what the expression finds, but for its first group.
void put(QString &text, const QRegularExpression &secret, const Blanking &blankOf);
QString withoutLearned(QString text, const Blanking &blankOf);

} // namespace SecretMarks
